import '../../common/json/charts/chart-space'
import '../../common/json/drawings'
import { CJsonReader } from '../../common/json/json-reader'
import '../../common/json/slicer-drawing'
import '../../common/json/smart-art/smart-art'
import type { ApiObject } from '../../word/api/api-object'
import { objectsFromJson } from '../../word/api/from-json'
import { FormattingApi } from '../../word/api/formatting-root'
import { scanSheetPrefix } from '../formula/text/reference-parser'
import { withDataWorkbook } from '../model/external/current-data-workbook'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { ApiCellRange } from './cell-range'
import { type ApiColor, colorOf } from './color'
import { ApiCustomFunctions } from './custom-functions'
import { readDescriptions } from './function-descriptions'
import { positionOf } from './script-values'
import { ApiWorksheet } from './worksheet'

/** The global object `Api` of scripts in workbooks. */
export class SheetApi extends FormattingApi {
  private readonly workbook: Workbook
  private readonly functions: ApiCustomFunctions
  private readonly worksheets = new Map<Worksheet, ApiWorksheet>()

  /** `code` is the text of the script. Its comments describe the functions that it adds. */
  constructor(workbook: Workbook, code = '') {
    super()
    this.workbook = workbook
    this.functions = new ApiCustomFunctions(workbook, readDescriptions(code))
  }

  /** Returns the object for a sheet, which is always the same one. */
  private wrap(sheet: Worksheet | undefined): ApiWorksheet | null {
    if (!sheet) return null
    let worksheet = this.worksheets.get(sheet)
    if (!worksheet) this.worksheets.set(sheet, (worksheet = new ApiWorksheet(sheet)))
    return worksheet
  }

  GetActiveSheet(): ApiWorksheet | null {
    return this.wrap(this.workbook.activeSheet)
  }

  GetSheets(): readonly ApiWorksheet[] {
    return this.workbook.sheets.flatMap(sheet => this.wrap(sheet) ?? [])
  }

  /** Returns a sheet by its name, or by its index from 0. */
  GetSheet(nameOrIndex?: unknown): ApiWorksheet | null {
    const { workbook } = this
    return this.wrap(
      typeof nameOrIndex === 'string'
        ? workbook.getWorksheetByName(nameOrIndex)
        : workbook.sheets[positionOf(nameOrIndex) ?? -1],
    )
  }

  /** Returns cells of the active sheet, or of another one that the address names. */
  GetRange(address?: unknown): ApiCellRange | null {
    const [prefix, start] = (typeof address === 'string' ? scanSheetPrefix(address, 0) : undefined) ?? []
    if (!prefix || typeof address !== 'string') return this.GetActiveSheet()?.GetRange(address) ?? null
    const isOne = prefix.book === undefined && prefix.first === prefix.last
    const sheet = isOne ? this.GetSheet(prefix.first) : null
    return (sheet ?? this.GetActiveSheet())?.GetRange(sheet ? address.slice(start) : undefined) ?? null
  }

  GetCustomFunctions(): ApiCustomFunctions {
    return this.functions
  }

  /**
   * Creates the object or objects that `ToJSON` has written to a text. Returns null for any other text. `AddItem` puts
   * drawings on a sheet.
   */
  FromJSON(text: unknown): ApiObject | readonly ApiObject[] | null {
    return withDataWorkbook(this.workbook, () => objectsFromJson(new CJsonReader(), text))
  }

  // Values for the arguments of other calls

  /** Returns a colour for cells and their text. `parts` are red, green and blue from 0 to 255. */
  CreateColor(...parts: readonly unknown[]): ApiColor {
    return colorOf(
      [0, 1, 2].map(i => parts[i]),
      this.workbook.theme,
    )
  }
}
