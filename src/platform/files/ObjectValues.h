#pragma once

// How single values stand in object text (see ObjectText.h).

#include "platform/files/ObjectTree.h"

#include <QVariant>

#include <optional>

/// No result for a type that isn't a single value: an object, a gadget, a collection.
std::optional<ValueNode> valueToNode(const QVariant &value);

/// No result when the node doesn't suit the type.
std::optional<QVariant> nodeToValue(const ValueNode &node, QMetaType type);

/// The same for a property of the type `QVariant`, whose kind has to be told from the text.
ValueNode variantToNode(const QVariant &value);
