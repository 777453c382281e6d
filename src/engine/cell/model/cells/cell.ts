import type { CellFormat } from '../../format/cell-format'
import { styleCache } from '../../format/style-cache'
import type { FormatHolder } from '../../format/style-manager'
import type { ParsedFormula } from '../../formula/formula-owner'
import type { Worksheet } from '../worksheet'
import { type CellAccess, CellValueType, type TextRun } from './cell-access'
import { type CellColumnStore, RecordPart } from './cell-column-store'
import { CellValue, emptyValue } from './cell-value'

/**
 * Bits with the format id in the head of a record. Above them are a bit that is always set, two bits with the kind of
 * content in the last eight bytes, and three bits with the value type.
 */
const formatMask = 0xffffff
const isCell = 1 << 24
const kindShift = 25
const kindMask = 3
const typeShift = 27
const typeMask = 7
const ContentKind = { None: 0, Number: 1, Text: 2 } as const
const numberHead = (CellValueType.Number << (typeShift - kindShift)) | ContentKind.Number

/**
 * Returns the number that a cell contains. Returns undefined if there is no cell, another type of value or a formula.
 */
export function constantNumberAt(store: CellColumnStore, row: number): number | undefined {
  return store.getDoubleOfKind(row, numberHead, kindShift)
}

/** Whether a cell has a value or a formula. Faster than visiting the cell. */
export function hasContentAt(store: CellColumnStore, row: number): boolean {
  return store.getInt(row, RecordPart.Head) >>> kindShift !== 0 || store.getInt(row, RecordPart.Formula) !== 0
}

/**
 * Creates an empty cell in row `to` of `target`, with the format of the cell in row `row` of `source`. Does nothing if
 * there is no source cell.
 */
export function putFormatOf(source: CellColumnStore, row: number, target: CellColumnStore, to: number): void {
  if (source.hasRecord(row)) target.setHead(to, isCell | formatIdAt(source, row), 0)
}

/** Sets the format id of a cell. If the cell doesn't exist, a blank one is created. */
export function putFormatId(store: CellColumnStore, row: number, formatId: number): void {
  const head = store.getInt(row, RecordPart.Head)
  store.setHead(row, (head & ~formatMask) | isCell | formatId, store.getInt(row, RecordPart.Formula))
}

/** Returns the format id of a cell, or 0 if it has no format. */
export function formatIdAt(store: CellColumnStore, row: number): number {
  return store.getInt(row, RecordPart.Head) & formatMask
}

/** Returns the id of a cell's text in the shared strings, or 0 if it has no text. */
export function textIdAt(store: CellColumnStore, row: number): number {
  const isText = ((store.getInt(row, RecordPart.Head) >> kindShift) & kindMask) === ContentKind.Text
  return isText ? store.getInt(row, RecordPart.Text) : 0
}

const valueTypes: readonly CellValueType[] = Object.values(CellValueType)

/**
 * One cell of a sheet while a callback reads or changes it. Changes are written to the sheet when the callback returns.
 * They are not recorded for undo: the functions in `cell-values` and `cell-fonts` do that.
 */
export class Cell implements CellAccess, FormatHolder {
  sheet: Worksheet
  row = -1
  column = -1
  valueType: CellValueType = CellValueType.Empty
  number: number | undefined
  text: string | undefined
  runs: readonly TextRun[] | undefined
  formatId = 0
  /** Whether the sheet contains the cell. A blank cell is only created when something in it changes. */
  exists = false
  /**
   * Whether the user is not allowed to see the contents. The cell then looks empty, and only its format can be changed.
   */
  private isWithheld = false
  private isChanged = false
  private ownFormula: ParsedFormula | undefined
  /** Id of the text or the runs in the workbook's shared strings, or 0 if they may not have been added yet. */
  private textId = 0

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  get format(): CellFormat | undefined {
    return styleCache.getFormat(this.formatId)
  }

  set format(format: CellFormat | undefined) {
    this.formatId = idOf(format)
    this.markChanged()
  }

  get formula(): ParsedFormula | undefined {
    return this.ownFormula
  }

  set formula(formula: ParsedFormula | undefined) {
    this.ownFormula = formula
    this.markChanged()
  }

  get value(): CellValue {
    const { valueType, number, text, runs } = this
    return valueType === CellValueType.Empty ? emptyValue : new CellValue(valueType, number, text, runs)
  }

  set value({ type, number, text, runs }: CellValue) {
    this.valueType = type
    this.number = number
    this.text = text
    this.runs = runs
    this.textId = 0
    this.markChanged()
  }

  /** Whether the cell has neither a value nor a formula. It can still have a format. */
  isEmpty(): boolean {
    return this.valueType === CellValueType.Empty && this.ownFormula === undefined
  }

  /** Deletes the cell from the sheet. */
  remove(): void {
    this.clear()
    this.isChanged = true
  }

  /** Id of the format that a new cell gets at this position, from its row or column. */
  get blankFormatId(): number {
    return idOf(this.sheet.getRowFormat(this.row) ?? this.sheet.getColumnFormat(this.column))
  }

  /**
   * Turns this object into a blank cell that the sheet doesn't contain, with the format for a new cell at this
   * position.
   */
  makeBlank(row: number, column: number): this {
    this.clear()
    this.row = row
    this.column = column
    this.formatId = this.blankFormatId
    return this
  }

  /**
   * Turns this object into a new cell that replaces any existing cell at this position when it is stored. Used to read
   * files.
   */
  makeNew(row: number, column: number, formatId: number): this {
    this.clear()
    this.row = row
    this.column = column
    this.formatId = formatId
    this.markChanged()
    return this
  }

  /** Id of the cell's text or error text in the workbook's shared strings, or 0 if it has none. */
  get sharedTextId(): number {
    const text = this.text ?? this.runs
    if (this.textId === 0 && text !== undefined) this.textId = this.sheet.workbook.sharedStrings.intern(text)
    return this.textId
  }

  /** Sets the value to a text of the workbook's shared strings. */
  setSharedText(textId: number): void {
    this.value = emptyValue
    const text = this.sheet.workbook.sharedStrings.get(textId)
    if (text === undefined) return
    this.valueType = CellValueType.String
    if (typeof text === 'string') this.text = text
    else this.runs = text
    this.textId = textId
  }

  /** Reads a cell from the sheet. Returns false if the sheet doesn't contain it. */
  load(row: number, column: number, store: CellColumnStore | undefined = this.sheet.cellColumns[column]): boolean {
    const head = store ? store.getInt(row, RecordPart.Head) : 0
    if (store === undefined || head === 0) return false
    const { workbook } = this.sheet
    this.row = row
    this.column = column
    this.exists = true
    this.isChanged = false
    this.isWithheld = false
    this.formatId = head & formatMask
    const formulaId = store.getInt(row, RecordPart.Formula)
    this.ownFormula = formulaId === 0 ? undefined : workbook.formulaRegistry.get(formulaId)
    this.valueType = valueTypes[(head >> typeShift) & typeMask] ?? CellValueType.Empty
    const kind = (head >> kindShift) & kindMask
    this.number = kind === ContentKind.Number ? store.getDouble(row) : undefined
    this.text = undefined
    this.runs = undefined
    this.textId = kind === ContentKind.Text ? store.getInt(row, RecordPart.Text) : 0
    if (this.textId > 0) {
      const shared = workbook.sharedStrings.get(this.textId)
      if (typeof shared === 'string') this.text = shared
      else this.runs = shared
    }
    return true
  }

  /** Hides the contents until another cell is loaded. Storing the cell then only changes its format. */
  withhold(): void {
    this.isWithheld = true
    this.clearContent()
  }

  /** Writes the cell to the sheet if it was changed. */
  store(): void {
    if (!this.isChanged) return
    this.isChanged = false
    const { row, column, sheet } = this
    if (!this.exists) {
      sheet.cellColumns[column]?.clearRows(row, row + 1)
      return
    }
    const store = sheet.getCellColumn(column)
    if (this.isWithheld) {
      const head = store.getInt(row, RecordPart.Head)
      store.setHead(row, (head & ~formatMask) | this.formatId, store.getInt(row, RecordPart.Formula))
      return
    }
    const { formulaRegistry } = sheet.workbook
    const text = this.text ?? this.runs
    const kind =
      this.number !== undefined ? ContentKind.Number : text !== undefined ? ContentKind.Text : ContentKind.None
    store.setHead(
      row,
      this.formatId | isCell | (kind << kindShift) | (this.valueType << typeShift),
      this.ownFormula ? formulaRegistry.add(this.ownFormula) : 0,
    )
    if (this.number !== undefined) {
      store.setDouble(row, this.number)
    } else if (text !== undefined) {
      store.setText(row, this.sharedTextId)
    }
  }

  /** Stores the cell and clears its position, so that it is no longer found as an open cell. */
  release(): void {
    this.store()
    this.row = -1
  }

  private markChanged(): void {
    this.isChanged = true
    this.exists = true
  }

  private clear(): void {
    this.exists = false
    this.isChanged = false
    this.isWithheld = false
    this.formatId = 0
    this.clearContent()
  }

  private clearContent(): void {
    this.ownFormula = undefined
    this.valueType = CellValueType.Empty
    this.number = undefined
    this.text = undefined
    this.runs = undefined
    this.textId = 0
  }
}

function idOf(format: CellFormat | undefined): number {
  return format ? styleCache.internFormat(format).id : 0
}
