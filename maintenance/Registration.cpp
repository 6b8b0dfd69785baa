#include "maintenance/Registration.h"

#include "maintenance/WdFileNewADOVy.h"

void registerMaintenance()
{
    newFileWizardClass() = [](const TDatabaseAdds &adds) { return create<TfrmWdFileNewADOVy>(adds); };
}
