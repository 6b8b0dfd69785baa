#include "maintenance/Registration.h"

#include "maintenance/AppFileRepairVy.h"
#include "maintenance/WdFileNewADOVy.h"
#include "maintenance/WdFileRepairADO.h"
#include "maintenance/WsBackupADO.h"
#include "maintenance/WsRestoreADO.h"
#include "screens/MainCommands.h"

void registerMaintenance()
{
    newFileWizardClass() = [](const TDatabaseAdds &adds) { return create<TfrmWdFileNewADOVy>(adds); };

    RegisterRestoreWizardClass<TfrmWsRestoreADOVy>();
    registerProductRepairTools();
    mainCommands().backup = ShowBackupWizard;
    mainCommands().restore = ShowRestoreWizard;
    mainCommands().repair = ShowFileRepairWizard;
}
