#pragma once

/// Registers the classes of this room. It comes before the first use of the options, a text or a picture.
void registerFoundation();
