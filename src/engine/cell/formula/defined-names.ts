// Defined names for references and formulas, which belong to the whole workbook or to one sheet.

import { c_oZylError } from '../../common/base/constants/error-ids'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { bool, string } from '../../common/base/records/records'
import { CellRectangle } from '../model/cell-rectangle'
import { ZylCH } from '../model/history/change-kinds'
import { registerDataClass } from '../model/history/data-classes'
import { UndoDataFromTo } from '../model/history/undo-data'
import type { Worksheet } from '../model/worksheet'
import type { DependencyGraph } from './calculation/dependency-graph'
import { errorValue } from './error-value'
import { evaluateList } from './evaluate-formula'
import type { FormulaOwner } from './formula-owner'
import { recordFormula } from './changes/formula-repairs'
import { referenceAround } from './changes/rule-references'
import { NameOperand } from './named-references'
import type { NameRecord, StructureNotice } from './changes/notices'
import { type Operand, OperandType } from './operand-types'
import { ParsedFormula } from './parsed-formula'
import { ReferenceParser } from './text/reference-parser'
import { replaceCells } from './changes/reference-shift'
import { copyReferences } from './changes/sheet-references'

const maximumNameLength = 255
/** Maximum depth of names that refer to other names. It is limited because a phone's stack is small. */
const maximumNameDepth = 64
const reservedPrefix = '_xlnm'
const firstCell = new CellRectangle(0, 0)

/** An immutable record of a defined name without its parsed formula, for undo and lists. */
export class NameData implements NameRecord {
  readonly name: string
  readonly reference: string
  readonly isTable: boolean
  readonly isHidden: boolean
  readonly sheetId: string | undefined

  constructor({ name, reference, isTable, isHidden = false, sheetId }: NameRecord) {
    this.name = name
    this.reference = reference
    this.isTable = isTable
    this.isHidden = isHidden
    this.sheetId = sheetId
  }
}

registerDataClass(51, NameData, { name: string, reference: string, isTable: bool, isHidden: bool }, { sheetId: string })

export class DefinedName implements NameRecord, FormulaOwner {
  name: string
  sheetId: string | undefined
  isTable: boolean
  isHidden: boolean
  /** Whether another user is changing the name. */
  isLocked = false
  formula: ParsedFormula
  readonly acceptsReferenceList = true
  private readonly graph: DependencyGraph

  constructor(graph: DependencyGraph, { name, sheetId, isTable, isHidden = false, reference }: NameRecord) {
    this.graph = graph
    this.name = name
    this.sheetId = sheetId
    this.isTable = isTable
    this.isHidden = isHidden
    this.formula = this.parse(reference)
  }

  get reference(): string {
    return this.formula.text
  }

  /** Parses another definition of the name. References without a sheet refer to the active sheet. */
  parse(reference: string): ParsedFormula {
    const { sheets, sheetsById, activeSheet } = this.graph.workbook
    const sheet = (this.sheetId === undefined ? undefined : sheetsById.get(this.sheetId)) ?? sheets[0]
    if (!sheet) throw new Error('A workbook without sheets has no names')
    const formula = new ParsedFormula(reference, this, sheet)
    formula.parse({ isFromFile: true })
    // A definition from a file that can't be parsed keeps its text.
    if (!formula.isParsed) return formula
    formula.stack = formula.stack.map(entry =>
      typeof entry === 'object' && 'range' in entry && !entry.isSheetNamed
        ? entry.onSheet(activeSheet ?? sheet, { isNamed: true })
        : entry,
    )
    return formula
  }

  /**
   * Whether the name has references without "$". These are relative to the cell that uses the name, and are stored as
   * if that cell were A1.
   */
  readsFromUsers(): boolean {
    return this.formula.stack.some(entry => typeof entry === 'object' && 'range' in entry && !entry.range.isAbsolute())
  }

  getCell(): undefined {}

  onFormulaDirty(): void {
    this.graph.markNameDirty(this.name)
  }

  /**
   * Marks the readers of the name as changed. After cells have only moved, this isn't necessary, because their values
   * are the same.
   */
  onFormulaTextChanged(_text: string, { kind }: StructureNotice): void {
    if (kind === 'shift' || kind === 'move') return
    this.graph.workbook.outdateSnapshot()
    this.graph.markNameDirty(this.name)
  }
}

type DefinedNameCheckResult =
  | { readonly status: true; readonly reason: 'ok' }
  | { readonly status: false; readonly reason: 'wrongName' | 'locked' | 'exists' | 'reserved' }

interface NameListOptions {
  /**
   * Names to list: those of the active sheet, those of this sheet and the workbook, or those of the workbook and all
   * sheets.
   */
  readonly kind: 'sheet' | 'sheetAndWorkbook' | 'all'
  /** Whether to leave out names whose definition contains an error, such as a lost reference. */
  readonly skipsBroken?: boolean
}

export class DefinedNames {
  private readonly graph: DependencyGraph
  /** Names by the id of their sheet, or undefined for the workbook, and then by their text in capitals. */
  private readonly scopes = new Map<string | undefined, Map<string, DefinedName>>()
  /**
   * Names that are being resolved for the current cell. They are needed to detect names that refer to each other in a
   * circle.
   */
  private resolving = new Set<DefinedName>()

  constructor(graph: DependencyGraph) {
    this.graph = graph
  }

  /** Returns the sheet's own name if there is one, otherwise the workbook's. */
  find(name: string, sheetId: string | undefined): DefinedName | undefined {
    const ownName = sheetId === undefined ? undefined : this.findIn(name, sheetId)
    return ownName ?? this.findIn(name, undefined)
  }

  /** Returns the sheet's own name or, if `sheetId` is undefined, the workbook's. */
  findIn(name: string, sheetId: string | undefined): DefinedName | undefined {
    return this.scopes.get(sheetId)?.get(name.toUpperCase())
  }

  /** Returns the names of the sheet or, if `sheetId` is undefined, those of the workbook. */
  of(sheetId: string | undefined): readonly DefinedName[] {
    return [...(this.scopes.get(sheetId)?.values() ?? [])]
  }

  all(): readonly DefinedName[] {
    return [...this.scopes.values()].flatMap(names => [...names.values()])
  }

  /** Returns the value of a name in a formula of the cell, or undefined if the name is not defined. */
  resolve(name: string, sheet: Worksheet, cell: CellRectangle): Operand | undefined {
    const values = this.resolveList(name, sheet, cell)
    return values?.length === 1 ? values[0] : values && errorValue('value')
  }

  /**
   * Returns all references or values of a name, for example of a print area with several parts. Undefined if the name
   * is not defined.
   */
  resolveList(name: string, sheet: Worksheet, cell: CellRectangle): readonly Operand[] | undefined {
    const found = this.find(name, sheet.id)
    if (!found) return undefined
    if (this.resolving.has(found) || this.resolving.size === maximumNameDepth) return [errorValue('name')]
    const { formula } = found
    const stack = formula.stack.map(entry =>
      replaceCells(entry, range => referenceAround(range, firstCell, cell.r1, cell.c1)),
    )
    this.resolving.add(found)
    try {
      return evaluateList(stack, { cell, sheet: formula.sheet, isArrayFormula: true })
    } finally {
      this.resolving.delete(found)
    }
  }

  /**
   * Runs the calculation of a cell that a name reads. The cell may use the same name, because that is a circle of cells
   * and not of names.
   */
  runForCell<Result>(calculate: () => Result): Result {
    const { resolving } = this
    if (resolving.size === 0) return calculate()
    this.resolving = new Set()
    try {
      return calculate()
    } finally {
      this.resolving = resolving
    }
  }

  /**
   * Changes the name `from`, or adds a name. If `from` is undefined and the name exists, it gets the new definition.
   * Formulas are updated and the change is recorded. Returns undefined and changes nothing if `from` doesn't exist, the
   * new name is taken, or the name or its definition is invalid.
   */
  edit(from: NameRecord | undefined, to: NameRecord, { skipsChecks = false } = {}): DefinedName | undefined {
    const old = from ? this.findIn(from.name, from.sheetId) : this.findIn(to.name, to.sheetId)
    if (from && !old) return undefined
    const existingName = this.findIn(to.name, to.sheetId)
    if (existingName && existingName !== old) return undefined
    if (!skipsChecks && !isAllowed(to, old)) return undefined
    const { workbook } = this.graph
    const { history } = workbook
    const formula = new ParsedFormula(to.reference, { ...noOwner, acceptsReferenceList: true }, workbook.sheets[0]!)
    const { isFormula, error } = formula.parse()
    // An invalid definition from a file is accepted as long as it stays the same.
    if (to.reference !== old?.reference && !isFormula && error !== undefined) {
      workbook.eventBus.trigger('zyl_onError', error, c_oZylError.Level.Ordinary)
      return undefined
    }
    return history.runAction(ActionDescription.Unnamed, () => {
      const before = old && new NameData(old)
      this.replace(before, to)
      const changed = this.findIn(to.name, to.sheetId)!
      const data = new UndoDataFromTo<NameData>({ from: before, to: new NameData(changed) })
      history.addChange(ZylCH.Workbook.NameEdited, undefined, undefined, data)
      if (!workbook.isReplaying) workbook.eventBus.trigger('updateCellWatches')
      workbook.eventBus.trigger('onChangePageSetupProps', to.sheetId)
      return changed
    })
  }

  remove({ name, sheetId }: NameRecord): void {
    const old = this.findIn(name, sheetId)
    if (!old) return
    const { history } = this.graph.workbook
    history.runAction(ActionDescription.Unnamed, () => {
      const from = new NameData(old)
      this.replace(from, undefined)
      history.addChange(ZylCH.Workbook.NameEdited, undefined, undefined, new UndoDataFromTo<NameData>({ from }))
    })
  }

  /** Removes a name together with its sheet. Undo restores both. */
  removeWithSheet(name: DefinedName): void {
    const from = new NameData(name)
    this.replace(from, undefined)
    const data = new UndoDataFromTo<NameData>({ from })
    this.graph.workbook.history.addChange(ZylCH.Workbook.NameUpdated, undefined, undefined, data)
  }

  /**
   * Gives the copy of a sheet its own names: those of the sheet, and those of the workbook that mean its cells.
   * References to the old sheet then refer to the copy.
   */
  copyToSheet(from: Worksheet, to: Worksheet): void {
    const ownNames = this.of(from.id)
    const shared = this.of(undefined).filter(({ name, isTable }) => !isTable && !this.findIn(name, from.id))
    for (const { name, reference, isTable, isHidden, sheetId } of [...ownNames, ...shared]) {
      const copy = new DefinedName(this.graph, { name, reference, isTable, isHidden, sheetId: to.id })
      const { stack } = copy.formula
      copy.formula.stack = copyReferences(stack, { sheets: { from, to } })
      if (sheetId === undefined && copy.formula.stack.every((entry, i) => entry === stack[i])) continue
      this.put(copy)
      this.graph.register(copy.formula)
      this.tellReaders(copy.name)
    }
  }

  /**
   * Adds a name from a file. Formulas aren't recalculated, because they already have their values. Does nothing if the
   * name exists.
   */
  load(record: NameRecord): void {
    if (this.findIn(record.name, record.sheetId)) return
    const name = new DefinedName(this.graph, record)
    this.put(name)
    this.graph.register(name.formula)
    this.graph.workbook.outdateSnapshot()
  }

  /** Returns the record of the name that owns a formula, or undefined if the owner is not a name. */
  ownerRecord(owner: FormulaOwner | undefined): NameRecord | undefined {
    return owner instanceof DefinedName ? new NameData(owner) : undefined
  }

  /** Replaces, adds or removes a name without recording it. Formulas that use the name are updated and recalculated. */
  replace(from: NameRecord | undefined, to: NameRecord | undefined): void {
    const { graph } = this
    graph.flushReparseQueues()
    const old = from && this.findIn(from.name, from.sheetId)
    if (old && to) {
      const isRenamed = old.name !== to.name || old.sheetId !== to.sheetId
      // Undo restores the texts of formulas itself. Some of these formulas could have been waiting for the name that is
      // removed now.
      const readers = isRenamed && !graph.workbook.isUndoing ? this.readersOf(old) : []
      this.removeFromScope(old)
      old.name = to.name
      old.sheetId = to.sheetId
      old.isHidden = to.isHidden ?? false
      old.isTable = to.isTable
      if (old.reference !== to.reference) {
        graph.unregister(old.formula)
        old.formula = old.parse(to.reference)
        graph.register(old.formula)
      }
      this.put(old)
      for (const reader of readers) this.renameIn(reader, from, old)
    } else if (old) {
      this.removeFromScope(old)
      graph.unregister(old.formula)
    } else if (to) {
      const added = new DefinedName(graph, to)
      this.put(added)
      graph.register(added.formula)
    }
    for (const name of new Set([from?.name, to?.name])) if (name !== undefined) this.tellReaders(name)
    graph.workbook.outdateSnapshot()
  }

  /** Parses and recalculates the formulas that use the name, because it can now mean something else. */
  private tellReaders(name: string): void {
    for (const formula of this.graph.readersOfName(name)) {
      this.graph.queueForParsing(formula, { mustCalculate: true })
    }
    this.graph.markNameDirty(name)
  }

  private put(name: DefinedName): void {
    let names = this.scopes.get(name.sheetId)
    if (!names) this.scopes.set(name.sheetId, (names = new Map()))
    names.set(name.name.toUpperCase(), name)
  }

  private removeFromScope(name: DefinedName): void {
    this.scopes.get(name.sheetId)?.delete(name.name.toUpperCase())
  }

  /** Returns the formulas that refer to this name, and not to another one with the same text. */
  private readersOf(name: DefinedName): readonly ParsedFormula[] {
    return this.graph
      .readersOfName(name.name)
      .filter(formula => formula.stack.some(entry => isNameOperand(entry) && this.means(entry, name)))
  }

  private means({ value, sheet }: NameOperand, name: DefinedName): boolean {
    return value.toUpperCase() === name.name.toUpperCase() && this.find(value, sheet.id) === name
  }

  private renameIn(formula: ParsedFormula, from: NameRecord, to: DefinedName): void {
    const { graph } = this
    recordFormula(graph, formula)
    graph.changeFormula(formula, () => {
      formula.stack = formula.stack.map(entry => {
        if (!isNameOperand(entry) || entry.value.toUpperCase() !== from.name.toUpperCase()) return entry
        return new NameOperand(to.name, entry.sheet, entry.type === OperandType.Name3D)
      })
    })
    formula.owner?.onFormulaTextChanged(formula.text, { kind: 'nameChanged', from, to })
    graph.markFormulaDirty(formula)
  }

  // For the user interface

  check(text: string, sheetId: string | undefined): DefinedNameCheckResult {
    if (!isNameText(text)) return { status: false, reason: 'wrongName' }
    const existing = this.findIn(text, sheetId)
    if (existing) return { status: false, reason: existing.isLocked ? 'locked' : 'exists' }
    return isReserved(text) ? { status: false, reason: 'reserved' } : { status: true, reason: 'ok' }
  }

  /** Returns names sorted by text, without hidden and built-in names and those without a definition. */
  list({ kind, skipsBroken = false }: NameListOptions): readonly DefinedName[] {
    const sheetId = this.graph.workbook.activeSheet?.id
    const names =
      kind === 'all' ? this.all() : [...this.of(sheetId), ...(kind === 'sheetAndWorkbook' ? this.of(undefined) : [])]
    const isBroken = ({ formula }: DefinedName) =>
      formula.stack.some(entry => typeof entry === 'object' && entry.type === OperandType.Error)
    return names
      .filter(name => name.reference !== '' && !name.isHidden && !name.name.toLowerCase().includes(reservedPrefix))
      .filter(name => !skipsBroken || !isBroken(name))
      .sort((a, b) => (a.name < b.name ? -1 : Number(a.name > b.name)))
  }
}

const noOwner: FormulaOwner = { getCell: () => undefined, onFormulaDirty() {}, onFormulaTextChanged() {} }

function isNameOperand(entry: unknown): entry is NameOperand {
  return entry instanceof NameOperand
}

function isNameText(text: string): boolean {
  return text.length <= maximumNameLength && ReferenceParser.isNameText(text)
}

/** Whether the name is built-in, such as that of the print area. */
function isReserved(name: string): boolean {
  return name.toLowerCase().startsWith(reservedPrefix)
}

function isAllowed({ name, reference }: NameRecord, old: DefinedName | undefined): boolean {
  const isNameAllowed = isNameText(name) || (isReserved(name) && name.length <= maximumNameLength)
  return isNameAllowed && (reference !== '' || old?.isTable === true)
}
