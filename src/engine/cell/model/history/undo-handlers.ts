/** Registers how changes of a workbook are replayed. The rules for each kind of `ZylCH` are in the folder `kinds`. */
import type { Kind } from '../../../common/base/records/records'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { ChangeData, ChangeKind } from './change-kinds'
import { UndoDataFromTo } from './undo-data'

/** Workbook and sheet on which a change is replayed. */
export interface SheetPlace {
  readonly workbook: Workbook
  readonly sheet: Worksheet
  /** Whether the old state is restored. False for redo and for changes of other users. */
  readonly isUndo: boolean
}

/** Place of a change that can belong to the workbook itself. It then has no sheet. */
type WorkbookPlace = SheetPlace | (Omit<SheetPlace, 'sheet'> & { readonly sheet?: undefined })

export interface KindRules<Data extends ChangeData, Place = SheetPlace> {
  /** Class of the data. It is checked because other users could send anything. Undefined for kinds without data. */
  readonly data?: { readonly prototype: Data }
  /**
   * Changes the model, and marks what has to be calculated and drawn, as the operation itself does. Does nothing if the
   * objects in the data no longer exist.
   */
  apply(place: Place, data: Data): void
  /** Whether cells, rows or columns are inserted, deleted or moved, so that references in formulas change. */
  readonly movesFormulas?: boolean
  /**
   * Whether the change restores what its reverse can't restore. Such changes are skipped by redo and not sent to other
   * users.
   */
  readonly onlyOnUndo?: boolean
  /** Whether the change is never sent, because other users don't need it. */
  readonly isLocalOnly?: boolean
  /** Access to the formula in the data, without "=". */
  readonly formula?: TextInData<Data>
  /** Access to the new name of a sheet in the data. */
  readonly sheetName?: TextInData<Data>
  /**
   * Whether an action with this change can be merged with the previous one into one undo step. Without this method, it
   * never is.
   */
  canMerge?(previous: ChangeData, next: Data): boolean
}

/** Text in the data of a change, which sometimes has to be adapted to changes of other users. */
export interface TextInData<Data extends ChangeData = ChangeData> {
  get(data: Data): string | undefined
  /** Returns the data with a different text. */
  with(data: Data, text: string): Data
}

type AnyRules = KindRules<ChangeData, WorkbookPlace>

/** Kinds of changes with their rules, by the result of `placeOf`. */
const registered: ({ readonly kind: ChangeKind; readonly rules: AnyRules } | undefined)[] = []

const indexOfKind = (handler: number, number: number): number => (handler << 8) | number

/** Registers the rules for a kind of change that belongs to a sheet. */
export function registerKind<Data extends ChangeData>(kind: ChangeKind<Data>, rules: KindRules<Data>): void {
  registerWorkbookKind(kind, {
    ...rules,
    apply(place, data) {
      if (place.sheet) rules.apply(place, data)
    },
  })
}

/** Registers the rules for a kind of change that can belong to the workbook itself. */
export function registerWorkbookKind<Data extends ChangeData>(
  kind: ChangeKind<Data>,
  rules: KindRules<Data, WorkbookPlace>,
): void
export function registerWorkbookKind(kind: ChangeKind, rules: AnyRules): void {
  const index = indexOfKind(kind.handler, kind.number)
  if (registered[index]) throw new Error(`The rules of change kind ${kind.handler}/${kind.number} are given twice`)
  registered[index] = { kind, rules }
}

/** Returns the rules for a kind of change. Throws an error if there are none, because the change couldn't be undone. */
export function rulesOf({ handler, number }: ChangeKind): AnyRules {
  const found = registered[indexOfKind(handler, number)]
  if (!found) throw new Error(`Change kind ${handler}/${number} has no rules: see the folder "kinds"`)
  return found.rules
}

/** Returns the kind of change with these numbers, or undefined if it is unknown. */
export function findKind(handler: number, number: number): ChangeKind | undefined {
  return registered[indexOfKind(handler, number)]?.kind
}

/** Returns the rules for a kind of change that sets a single value. Values that don't match `valueKind` are ignored. */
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
