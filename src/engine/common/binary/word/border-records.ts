/*
 * Describes how borders are stored. `storedBorder` converts between the border of the model and
 * CStoredBorder, which also has the older lengths and a theme colour block. The lists for
 * paragraphs, tables and cells give each side a number and use `storedBorder` for its value.
 */
import { propertyList, recordList } from '../../base/records/forms'
import { converted, double, enumeration, type Kind, nested, record } from '../../base/records/records'
import { automaticBlack, CDocColor } from '../../../word/text/props/doc-color'
import { BorderValue, CBorder } from '../../../word/text/props/shading-border-measure'
import { CParagraphBorders } from '../../../word/text/props/paragraph-props'
import { CTableBorders } from '../../../word/text/props/table-props'
import { CCellBorders } from '../../../word/text/props/cell-props'
import { blockOfFill, CThemeColorBlock, fillOfBlock, storedColor, themeColorBlock } from './color-records'
import { BorderProperty, BorderSide } from './record-numbers'
import { eighthsOfPoint, points } from './stored-lengths'

/** A border in files. Older files have its lengths in millimetres, under separate numbers. */
class CStoredBorder extends record({
  Color: nested(CDocColor),
  SpaceMm: double,
  Space: double,
  SizeMm: double,
  Size: double,
  Value: enumeration(BorderValue),
  ThemeColor: nested(CThemeColorBlock),
}) {}

/**
 * The first function is for writing and leaves the millimetre fields unset. The second is for
 * reading and uses them only if the newer field is missing: SizeMm 0.5 without Size gives Size
 * 0.5, while a stored Size of 0 stays 0. An automatic theme block replaces whatever colour is
 * stored beside it. Writing never sets `auto` in that block, since an automatic colour already has
 * its flag in the bytes of `storedColor`.
 */
export const storedBorder: Kind<CBorder> = converted<CBorder, CStoredBorder>(
  propertyList(CStoredBorder, {
    Color: [BorderProperty.Color, storedColor],
    SpaceMm: BorderProperty.SpaceMm,
    Space: [BorderProperty.Space, points],
    SizeMm: BorderProperty.SizeMm,
    Size: [BorderProperty.Size, eighthsOfPoint],
    Value: BorderProperty.Value,
    ThemeColor: [BorderProperty.ThemeColor, themeColorBlock],
  }),
  ({ Color, Space, Size, Value, Unifill }) =>
    new CStoredBorder({ Color, Space, Size, Value, ThemeColor: Unifill && blockOfFill(Unifill) }),
  ({ Color, SpaceMm, Space = SpaceMm, SizeMm, Size = SizeMm, Value, ThemeColor }) =>
    new CBorder({
      Color: ThemeColor?.auto ? automaticBlack : Color,
      Space,
      Size,
      Value,
      Unifill: ThemeColor && fillOfBlock(ThemeColor),
    }),
)

/**
 * All three lists take their numbers from BorderSide, so a change there affects paragraphs, tables
 * and cells alike.
 */
export const paragraphBorders = recordList(CParagraphBorders, {
  Left: [BorderSide.Left, storedBorder],
  Top: [BorderSide.Top, storedBorder],
  Right: [BorderSide.Right, storedBorder],
  Bottom: [BorderSide.Bottom, storedBorder],
  Between: [BorderSide.Between, storedBorder],
})

/**
 * Besides the outer sides, a table has borders for the lines between its rows and columns.
 */
export const tableBorders = recordList(CTableBorders, {
  Left: [BorderSide.Left, storedBorder],
  Top: [BorderSide.Top, storedBorder],
  Right: [BorderSide.Right, storedBorder],
  Bottom: [BorderSide.Bottom, storedBorder],
  InsideH: [BorderSide.InsideH, storedBorder],
  InsideV: [BorderSide.InsideV, storedBorder],
})

export const cellBorders = recordList(CCellBorders, {
  Left: [BorderSide.Left, storedBorder],
  Top: [BorderSide.Top, storedBorder],
  Right: [BorderSide.Right, storedBorder],
  Bottom: [BorderSide.Bottom, storedBorder],
})
