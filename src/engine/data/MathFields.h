#pragma once

#include "engine/core/Math.h"
#include "engine/data/Types.h"

// The values of geometry as fields of records: {"x":1,"y":2}.
template <>
RecordInfo DescribeFields(const Vector2& vector);
template <>
RecordInfo DescribeFields(const Vector3& vector);
template <>
RecordInfo DescribeFields(const Vector2Int& vector);
template <>
RecordInfo DescribeFields(const Vector3Int& vector);
template <>
RecordInfo DescribeFields(const Color& color);
template <>
RecordInfo DescribeFields(const Rect& rect);
