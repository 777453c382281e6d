import { LooksApi } from '../../word/api/looks-root'
import { scanSheetPrefix } from '../formula/text/reference-parser'
import type { Workbook } from '../model/workbook'
import type { Worksheet } from '../model/worksheet'
import type { ApiCellRange } from './cell-range'
import { type ApiColor, colorOf } from './color'
import { ApiCustomFunctions } from './custom-functions'
import { readDescriptions } from './function-descriptions'
import { placeOf } from './script-values'
import { ApiWorksheet } from './worksheet'

/** What scripts in workbooks find as `Api`. */
export class SheetApi extends LooksApi {
  private readonly workbook: Workbook
  private readonly functions: ApiCustomFunctions
  private readonly worksheets = new Map<Worksheet, ApiWorksheet>()

  /** `code` is the script, which describes the functions that it adds. */
  constructor(workbook: Workbook, code = '') {
    super()
    this.workbook = workbook
    this.functions = new ApiCustomFunctions(workbook, readDescriptions(code))
  }

  /** The same object for the same sheet. */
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

  /** By its name, or its index from 0 on. */
  GetSheet(given?: unknown): ApiWorksheet | null {
    const { workbook } = this
    return this.wrap(
      typeof given === 'string' ? workbook.getWorksheetByName(given) : workbook.sheets[placeOf(given) ?? -1],
    )
  }

  /** On the active sheet, unless the address names another one. */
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

  // What other calls take

  /** Of cells and their text: red, green and blue from 0 to 255. */
  CreateColor(...parts: readonly unknown[]): ApiColor {
    return colorOf(
      [0, 1, 2].map(i => parts[i]),
      this.workbook.theme,
    )
  }
}
