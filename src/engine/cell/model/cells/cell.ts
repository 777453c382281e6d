import type { CellFormat } from '../../format/cell-format'
import { styleCache } from '../../format/style-cache'
import type { FormatHolder } from '../../format/style-manager'
import type { ParsedFormula } from '../../formula/formula-owner'
import type { Worksheet } from '../worksheet'
import { type CellAccess, CellValueType, type TextRun } from './cell-access'
import { type CellColumnStore, RecordPart } from './cell-column-store'
import { CellValue, emptyValue } from './cell-value'

/**
 * The head of a record: the number of the cell's format in the lower 24 bits, then a bit that is always set, the kind of
 * what the last eight bytes hold, and the value type.
 */
const formatMask = 0xffffff
const isCell = 1 << 24
const kindShift = 25
const kindMask = 3
const typeShift = 27
const typeMask = 7
const ContentKind = { None: 0, Number: 1, Text: 2 } as const
const numberHead = (CellValueType.Number << (typeShift - kindShift)) | ContentKind.Number

/** The number that stands in the column's cell. Undefined for all else: no cell, another value, or a formula's result. */
export function constantNumberAt(store: CellColumnStore, row: number): number | undefined {
  return store.getDoubleOfKind(row, numberHead, kindShift)
}

/** Whether the column's cell holds a value or a formula: the quick way for whoever looks at very many. */
export function hasContentAt(store: CellColumnStore, row: number): boolean {
  return store.getInt(row, RecordPart.Head) >>> kindShift !== 0 || store.getInt(row, RecordPart.Formula) !== 0
}

/** Gives the row of the column a cell that looks like the one of the source, and holds nothing. */
export function putFormatOf(source: CellColumnStore, row: number, target: CellColumnStore, to: number): void {
  if (source.hasRecord(row)) target.setHead(to, isCell | formatIdAt(source, row), 0)
}

/** Gives the column's cell another format. Where there is no cell, a blank one comes into being. */
export function putFormatId(store: CellColumnStore, row: number, formatId: number): void {
  const head = store.getInt(row, RecordPart.Head)
  store.setHead(row, (head & ~formatMask) | isCell | formatId, store.getInt(row, RecordPart.Formula))
}

/** The number of its format, 0 without one. */
export function formatIdAt(store: CellColumnStore, row: number): number {
  return store.getInt(row, RecordPart.Head) & formatMask
}

/** The number of its text among the shared strings, 0 for all else than texts. */
export function textIdAt(store: CellColumnStore, row: number): number {
  const isText = ((store.getInt(row, RecordPart.Head) >> kindShift) & kindMask) === ContentKind.Text
  return isText ? store.getInt(row, RecordPart.Text) : 0
}

const valueTypes: readonly CellValueType[] = Object.values(CellValueType)

/**
 * One cell of a sheet while it is looked at or changed: see `CellAccess`. What changes here is written back when the
 * callback that has the cell returns. Functions that the user's actions call record the changes: they stand in
 * `cell-values` and `cell-fonts`.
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
  /** False for a blank cell that the sheet does not have; it gets one when something changes. */
  exists = false
  /** The user may not see the cell: it looks empty, and only its format can be changed. */
  private isWithheld = false
  private isChanged = false
  private ownFormula: ParsedFormula | undefined
  /** Of the text or the runs in the workbook's shared strings; 0 while they may not stand there. */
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

  /** Without a value and a formula; it may have a format. */
  isEmpty(): boolean {
    return this.valueType === CellValueType.Empty && this.ownFormula === undefined
  }

  /** The sheet has no such cell any more. */
  remove(): void {
    this.clear()
    this.isChanged = true
  }

  /** The number of the format that a new cell gets in this place. */
  get blankFormatId(): number {
    return idOf(this.sheet.getRowFormat(this.row) ?? this.sheet.getColumnFormat(this.column))
  }

  /** Becomes a cell that the sheet does not have, with the format that a new one gets there. */
  makeBlank(row: number, column: number): this {
    this.clear()
    this.row = row
    this.column = column
    this.formatId = this.blankFormatId
    return this
  }

  /** Becomes a cell that is written when it is stored, whatever stands there: for readers of files. */
  makeNew(row: number, column: number, formatId: number): this {
    this.clear()
    this.row = row
    this.column = column
    this.formatId = formatId
    this.markChanged()
    return this
  }

  /** The number of the text, or of the error's, in the workbook's shared strings; 0 without one. */
  get sharedTextId(): number {
    const text = this.text ?? this.runs
    if (this.textId === 0 && text !== undefined) this.textId = this.sheet.workbook.sharedStrings.intern(text)
    return this.textId
  }

  /** The value is a text that the shared strings have. */
  setSharedText(textId: number): void {
    this.value = emptyValue
    const text = this.sheet.workbook.sharedStrings.get(textId)
    if (text === undefined) return
    this.valueType = CellValueType.String
    if (typeof text === 'string') this.text = text
    else this.runs = text
    this.textId = textId
  }

  /** False, and nothing is read, when the sheet has no such cell. */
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

  /** Takes the value away for this access; storing the cell changes nothing but its format. */
  withhold(): void {
    this.isWithheld = true
    this.clearContent()
  }

  /** Writes the cell into the sheet if it was changed. */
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

  /** Stores the cell and stands nowhere from then on. */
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
