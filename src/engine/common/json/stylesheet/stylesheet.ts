/*
 * Turns the JSON of a stylesheet into the lists that `applyStylesheet` takes. Plain lists are read
 * with the forms of the records, while table and slicer styles also look up differential formats
 * by index, so these formats are read before them. Fonts are adjusted to the theme of the workbook
 * on the way. The reader itself uses the workbook just for that theme.
 */
import type { CellBorder } from '../../../cell/format/cell-border'
import type { CellFill } from '../../../cell/format/cell-fill'
import type { CellFont } from '../../../cell/format/cell-font'
import type { CellStyle } from '../../../cell/format/cell-styles'
import type { SlicerStyle, TableStyle } from '../../../cell/model/tables/table-styles'
import type { Workbook } from '../../../cell/model/workbook'
import type { Kind } from '../../base/records/records'
import { DifferentialFormats } from '../../binary/xlsy/differential-formats'
import { NumberFormatTable, type StoredXf } from '../../binary/xlsy/style-registry'
import type { Stylesheet } from '../../binary/xlsy/styles-table'
import { isObject, asList, asText } from '../json-forms'
import { cellStyle, styleBorder, styleDxf, styleFill, styleFont, styleNumberFormat, styleXf } from './style-forms'
import { readSlicerStyle, readTableStyle } from './table-style-forms'

/** Reads a list. Invalid entries become empty records, because other records refer to entries by their index. */
function readList<Value>(plain: unknown, form: Kind<Value, unknown>): Value[] {
  // If the second of three fonts is invalid, an empty font takes its place and the third keeps
  // index 2.
  return asList(plain).flatMap(item => form.fromPlain(item) ?? form.fromPlain({}) ?? [])
}

/** Reads the styles of a workbook from JSON, for `applyStylesheet`. Parts that are missing in the JSON remain empty. */
export class CJsonStylesheetReader implements Stylesheet {
  borders: readonly CellBorder[] = []
  fills: readonly CellFill[] = []
  fonts: readonly CellFont[] = []
  readonly numberFormats = new NumberFormatTable()
  /** Formats of the named styles. */
  cellStyleXfs: readonly StoredXf[] = []
  cellXfs: readonly StoredXf[] = []
  cellStyles: readonly CellStyle[] = []
  readonly dxfs = new DifferentialFormats()
  /** Table styles by name. */
  readonly tableStyles = new Map<string, TableStyle>()
  /** Differential formats of slicer styles. */
  readonly extDxfs = new DifferentialFormats()
  slicerStyles: readonly SlicerStyle[] = []
  defaultTableStyle: string | undefined
  defaultPivotStyle: string | undefined
  defaultSlicerStyle: string | undefined
  private readonly workbook: Workbook

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /**
   * Input that isn't an object changes nothing. A second call would replace the plain lists but
   * add to the number formats, differential formats and table styles, which would shift the
   * indexes of the latter formats.
   */
  readStylesheet(plain: unknown): void {
    if (!isObject(plain)) return
    this.borders = readList(plain['borders'], styleBorder)
    this.fills = readList(plain['fills'], styleFill)
    this.fonts = readList(plain['fonts'], styleFont).map(font => this.inTheme(font))
    for (const { id, code } of readList(plain['numFmts'], styleNumberFormat)) {
      // Number formats are found by id and not by position, so the empty records that `readList`
      // puts in for invalid entries can be skipped.
      if (id !== undefined && code !== undefined) this.numberFormats.add(id, code)
    }
    this.cellStyleXfs = readList(plain['cellStyleXfs'], styleXf)
    this.cellXfs = readList(plain['cellXfs'], styleXf)
    this.cellStyles = readList(plain['cellStyles'], cellStyle)
    // Must precede the table styles, which look up their formats in `dxfs`; the same holds for
    // `extDxfs` and the slicer styles.
    this.readDxfs(plain['dxfs'], this.dxfs)
    this.readTableStyles(plain['tableStyles'])
    this.readDxfs(plain['extDxfs'], this.extDxfs)
    this.readSlicerStyles(plain['slicerStyles'])
  }

  /** Gives a font that follows the theme the name of the theme's font. */
  private inTheme(font: CellFont): CellFont {
    // Changes the font itself, so a caller that doesn't own the font has to pass a copy.
    font.checkSchemeFont(this.workbook.theme)
    return font
  }

  private readDxfs(plain: unknown, dxfs: DifferentialFormats): void {
    for (const format of readList(plain, styleDxf)) {
      // Copied because `inTheme` changes the font in place.
      if (format.font) format.font = this.inTheme(format.font.copy())
      // Appended in the order of the JSON, including empty formats for invalid entries, so that
      // the position matches the index used by the styles.
      dxfs.append(format.share())
    }
  }

  private readTableStyles(plain: unknown): void {
    if (!isObject(plain)) return
    this.defaultTableStyle = asText(plain['defaultTableStyle'])
    this.defaultPivotStyle = asText(plain['defaultPivotStyle'])
    for (const item of asList(plain['tableStyle'])) {
      const style = readTableStyle(item, this.dxfs)
      // A style without a name is skipped, and a later style replaces an earlier one of the same
      // name.
      if (style?.name !== undefined) this.tableStyles.set(style.name, style)
    }
  }

  private readSlicerStyles(plain: unknown): void {
    if (!isObject(plain)) return
    this.defaultSlicerStyle = asText(plain['defaultSlicerStyle'])
    // Uses `extDxfs`, not `dxfs`: the indexes in slicer styles refer to that list. Styles that
    // can't be read are left out.
    this.slicerStyles = asList(plain['slicerStyle']).flatMap(item => readSlicerStyle(item, this.extDxfs) ?? [])
  }
}
