#include "main_window/Registration.h"

#include "main_window/DWelcomeVy.h"
#include "main_window/MDIVy.h"

void registerMainWindow()
{
    RegisterMainWindowClass<TfrmMDIVy>();
    RegisterWelcomeClass<TfrmDWelcomeVy>();
}
