#pragma once

/// The numbers of the print screens that print no single kind of record. The others have its number.
namespace print_screens {
inline constexpr int AllThirdParties = 69;
inline constexpr int CustomerDueDates = 2000;
inline constexpr int SupplierDueDates = 2001;
inline constexpr int AccountingTransfer = 2002;
inline constexpr int ArticleLabels = 2003;
inline constexpr int ArticleHistory = 2004;
inline constexpr int CustomerLabels = 2005;
inline constexpr int CustomerLetters = 2006;
inline constexpr int CustomerOutstanding = 2007;
inline constexpr int CustomerStatements = 2008;
inline constexpr int CustomerHistory = 2009;
inline constexpr int SupplierLabels = 2010;
inline constexpr int SupplierLetters = 2011;
inline constexpr int PaymentReminders = 2012;
inline constexpr int SalesJournal = 2013;
inline constexpr int CustomerStatistics = 2014;
inline constexpr int ArticleStatistics = 2015;
inline constexpr int QuoteReminders = 2016;
inline constexpr int AccountantsDocuments = 2018;
inline constexpr int AccountantsPayments = 2019;
inline constexpr int CustomerRemittances = 2020;
inline constexpr int ArticleRequirements = 2021;
inline constexpr int InventorySheet = 2022;
inline constexpr int SalesPlanning = 2023;
inline constexpr int PurchasePlanning = 2024;
inline constexpr int SupplierStatistics = 2025;
inline constexpr int SupplierRemittances = 2026;
inline constexpr int PurchaseJournal = 2027;
inline constexpr int SupplierHistory = 2028;
inline constexpr int SupplierOutstanding = 2029;
inline constexpr int SupplierStatements = 2030;
} // namespace print_screens
