/** How the changes of a workbook are replayed: every kind of `ZylCH` has its rules here, registered from `kinds`. */
import type { Kind } from '../../../common/base/records/records'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { ChangeData, ChangeKind } from './change-kinds'
import { UndoDataFromTo } from './undo-data'

/** Where a change is replayed. */
export interface SheetPlace {
  readonly workbook: Workbook
  readonly sheet: Worksheet
  /** The old state comes back; otherwise the new one, in redo and for another user. */
  readonly isUndo: boolean
}

/** A change of the workbook itself has no sheet. */
type WorkbookPlace = SheetPlace | (Omit<SheetPlace, 'sheet'> & { readonly sheet?: undefined })

export interface KindRules<Data extends ChangeData, Place = SheetPlace> {
  /** The class of the data: others may send anything. Missing for kinds without data. */
  readonly data?: { readonly prototype: Data }
  /**
   * Changes the model, and marks what has to be calculated and drawn, as the operation does it. Nothing happens when what
   * the data name is gone.
   */
  apply(place: Place, data: Data): void
  /** Runs once after an action with such changes, and after its undo and redo: for what shows more than the changed cells. */
  refresh?(workbook: Workbook): void
  /** Formulas follow it: cells, rows or columns are inserted, deleted or moved. */
  readonly movesFormulas?: boolean
  /** The change repairs what the way back cannot restore. Redo passes over it, and others don't get it. */
  readonly onlyOnUndo?: boolean
  /** The formula in the data, without "=". */
  readonly formula?: TextInData<Data>
  /** The name in the data that a sheet gets. */
  readonly sheetName?: TextInData<Data>
  /** Whether an action with this change may become one step of undo with what came before. Missing: never. */
  canMerge?(previous: ChangeData, next: Data): boolean
}

/** A text that changes of others can make another one. */
export interface TextInData<Data extends ChangeData = ChangeData> {
  get(data: Data): string | undefined
  /** The same data with another text. */
  with(data: Data, text: string): Data
}

type AnyRules = KindRules<ChangeData, WorkbookPlace>

/** By family and number. */
const registered: ({ readonly kind: ChangeKind; readonly rules: AnyRules } | undefined)[] = []

const placeOf = (handler: number, number: number): number => (handler << 8) | number

/** For a kind of change that happens on a sheet. */
export function registerKind<Data extends ChangeData>(kind: ChangeKind<Data>, rules: KindRules<Data>): void {
  registerWorkbookKind(kind, {
    ...rules,
    apply(place, data) {
      if (place.sheet) rules.apply(place, data)
    },
  })
}

/** For a kind of change that the workbook itself can have. */
export function registerWorkbookKind<Data extends ChangeData>(
  kind: ChangeKind<Data>,
  rules: KindRules<Data, WorkbookPlace>,
): void
export function registerWorkbookKind(kind: ChangeKind, rules: AnyRules): void {
  const place = placeOf(kind.handler, kind.number)
  if (registered[place]) throw new Error(`The rules of change kind ${kind.handler}/${kind.number} are given twice`)
  registered[place] = { kind, rules }
}

/** Fails when the kind has no rules: nobody could undo the change. */
export function rulesOf({ handler, number }: ChangeKind): AnyRules {
  const found = registered[placeOf(handler, number)]
  if (!found) throw new Error(`Change kind ${handler}/${number} has no rules: see the folder "kinds"`)
  return found.rules
}

/** Undefined when the numbers are unknown. */
export function findKind(handler: number, number: number): ChangeKind | undefined {
  return registered[placeOf(handler, number)]?.kind
}

/** Every kind with rules. */
export function registeredKinds(): readonly ChangeKind[] {
  return registered.flatMap(entry => entry?.kind ?? [])
}

/** The rules of a kind that sets one value, which is of the given kind. */
export function setsValue<Value, Place extends WorkbookPlace = SheetPlace>(
  valueKind: Kind<Value, unknown>,
  set: (place: Place, value: Value | undefined, id: string | undefined) => void,
): KindRules<UndoDataFromTo<Value>, Place> {
  return {
    data: UndoDataFromTo<Value>,
    apply(place, { from, to, id }) {
      const value = place.isUndo ? from : to
      const sound = value === undefined ? undefined : valueKind.fromPlain(value)
      if (sound !== undefined || value === undefined) set(place, sound, id)
    },
  }
}
