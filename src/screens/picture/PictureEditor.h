#pragma once

#include "screens/builder/FormBuilder.h"

class TEPictureView;

/// Lets the user choose, paste, scan and edit the picture of `view`, and stores it as a file in the view's
/// folder. The view only ever gets the name of a file that exists: when storing fails the editor stays open.
/// Nothing happens without a view.
void ShowPictureEditor(TEPictureView *view);

/// `view` under a bar with the two commands that edit and remove its picture. They work while it is visible
/// and enabled, unless `isReadOnly` says so. A field that it is linked to gets the new name at once.
Form::Item pictureWithCommands(TEPictureView &view, const QString &editCaption, const QString &removeCaption,
                               std::function<bool()> isReadOnly = {});
