#include "engine/data/MathFields.h"

template <>
RecordInfo DescribeFields(const Vector2& vector) {
    return RecordInfo("Vector2", &vector, "x, y", {vector.x, vector.y});
}

template <>
RecordInfo DescribeFields(const Vector3& vector) {
    return RecordInfo("Vector3", &vector, "x, y, z", {vector.x, vector.y, vector.z});
}

template <>
RecordInfo DescribeFields(const Vector2Int& vector) {
    return RecordInfo("Vector2Int", &vector, "x, y", {vector.x, vector.y});
}

template <>
RecordInfo DescribeFields(const Vector3Int& vector) {
    return RecordInfo("Vector3Int", &vector, "x, y, z", {vector.x, vector.y, vector.z});
}

template <>
RecordInfo DescribeFields(const Color& color) {
    return RecordInfo("Color", &color, "r, g, b, a", {color.r, color.g, color.b, color.a});
}

template <>
RecordInfo DescribeFields(const Rect& rect) {
    return RecordInfo("Rect", &rect, "min, max", {rect.min, rect.max});
}
