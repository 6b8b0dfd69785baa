#include "maintenance/Registration.h"

#include "maintenance/company/ProductRepairs.h"
#include "maintenance/wizards/ArchiveWizard.h"
#include "maintenance/wizards/BackupWizard.h"
#include "maintenance/wizards/DeleteWizard.h"
#include "maintenance/wizards/DuplicateWizard.h"
#include "maintenance/wizards/ExportWizard.h"
#include "maintenance/wizards/ImportWizard.h"
#include "maintenance/wizards/ProductNewCompanyWizard.h"
#include "maintenance/wizards/ProductPurgeWizard.h"
#include "maintenance/wizards/RepairWizard.h"
#include "maintenance/wizards/RestoreWizard.h"
#include "screens/MainCommands.h"

void registerMaintenance()
{
    newFileWizardClass() = [](const TDatabaseAdds &adds) { return create<TfrmWdFileNewADOVy>(adds); };

    RegisterRestoreWizardClass<TfrmWsRestoreADOVy>();
    registerProductRepairTools();
    mainCommands().backup = ShowBackupWizard;
    mainCommands().restore = ShowRestoreWizard;
    mainCommands().archive = [] { ShowArchivingWizard({}); };
    mainCommands().repair = ShowFileRepairWizard;
    mainCommands().importData = ShowImportWizard;
    mainCommands().exportData = ShowExportWizard;
    mainCommands().deleteFile = ShowDeleteFileWizard;
    mainCommands().copyFile = ShowFileCopyWizard;
    mainCommands().purge = ShowPurgeWizard;
}
