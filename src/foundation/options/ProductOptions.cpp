#include "foundation/options/ProductOptions.h"

#include "foundation/installation/NumberedTexts.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/rights/ProductRights.h"

namespace {

constexpr TextId MakersWebSite{10468};
constexpr TextId ProductSummary{10473};
constexpr TextId LongProductName{11477};
constexpr TextId ShortProductName{12908};
constexpr TextId SplashTitle{12911};

template <class Product, class Framework>
Product &asProducts(Framework &object)
{
    auto *product = dynamic_cast<Product *>(&object);
    CHECK_INVARIANT(product);
    return *product;
}

void registerProductPictures()
{
    const QStringList names(std::begin(PictureTable::Product), std::end(PictureTable::Product));
    if (GetImageNames16().contains("IDB_" + names.first()))
        return;
    AddImageNames(names, GetImageNames16(), {}, "IDB_");
    AddImageNames(names, GetImageNames24(), "24", "IDB_");
}

} // namespace

void TAppVarsVy::Initialize()
{
    TAppVars::Initialize();
    ProductTitle = LoadText(ShortProductName);
    ProductName = LoadText(LongProductName);
    SplashText = LoadText(SplashTitle);
    AboutText1 = LoadText(MakersWebSite);
    AboutText2 = LoadText(ProductSummary);
    Credits = "Desarrollado por Vel. Iconos Breeze de la comunidad KDE (LGPL).";
    ShortName = "Tarvos";
    BackupProductCode = "TARVOS";

    DataFileExt = "egd";
    ListSetStdExt = "ems";
    ListSetUserExt = "emu";
    ToolBarExt = "cft";
    DocumentSetExt = "cfc";
    ArchiveExt = "arc";
    ReportExtUser = "rtu";
    ReportExtSys = "rtm";

    using enum Feature;
    Features = ListCategories | FixedColumns | ColumnSummaries | ColumnGroups | PreviewColumn | ColumnOrder |
               ListDisplayOptions | Duplication | WebShop;
    SpellCheck = true;
    WeblogSites.AddSite(0).Codes = {1, 2, 3, 4};

    BandColorFrom = Qt::white;
    BandColorTo = QColor(77, 144, 205);
    BandTextColor = QColor(0, 59, 128);
}

TAppOptionsVy &GetAppOptionsVy(const QString &fileName)
{
    return asProducts<TAppOptionsVy>(GetAppOptions(fileName));
}

TAppVarsVy &GetAppVarsVy()
{
    return asProducts<TAppVarsVy>(GetAppVars());
}

void registerProductObjects()
{
    SetAppOptionsClass<TAppOptionsVy>();
    SetAppVarsClass<TAppVarsVy>();
    SetAppWebClientHelperClass<TAppWebClientHelperVy>();
    SetAppUserClass<TAppUserVy>();
    registerProductPictures();
}
