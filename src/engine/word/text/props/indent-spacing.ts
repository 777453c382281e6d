import { bool, double, enumeration, record } from '../../../common/base/records/records'
import { HRule } from './shading-border-measure'

/** Indents of a paragraph, in mm. A negative first line is a hanging indent. */
export class CParagraphIndent extends record({
  Left: double.default(0),
  Right: double.default(0),
  FirstLine: double.default(0),
}) {}

/** How `Line` is meant: as a multiple of single spacing with `Auto`, otherwise as a height in mm. */
export const LineRule = HRule
export type LineRule = HRule

export class CParagraphSpacing extends record({
  Line: double.default(1),
  LineRule: enumeration(LineRule).default(LineRule.Auto),
  /** Space before the paragraph, in mm. */
  Before: double.default(0),
  BeforeAutoSpacing: bool.default(false),
  /** Space after the paragraph, in mm. */
  After: double.default(0),
  AfterAutoSpacing: bool.default(false),
}) {}
