import { bool, double, enumeration, record } from '../../../common/base/records/records'
import { HRule } from './shading-border-measure'

/** In mm. A negative first line is a hanging indent. */
export class CParagraphIndent extends record({
  Left: double.default(0),
  Right: double.default(0),
  FirstLine: double.default(0),
}) {}

/** With `Auto`, `Line` is a multiple of single spacing, otherwise it is in mm. */
export const LineRule = HRule
export type LineRule = HRule

export class CParagraphSpacing extends record({
  Line: double.default(1),
  LineRule: enumeration(LineRule).default(LineRule.Auto),
  /** In mm. */
  Before: double.default(0),
  BeforeAutoSpacing: bool.default(false),
  After: double.default(0),
  AfterAutoSpacing: bool.default(false),
}) {}
