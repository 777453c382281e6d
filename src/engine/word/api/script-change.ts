import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { onResetEngine } from '../../common/base/reset-engine'
import type { CBlockContainer } from '../blocks/block-container'
import type { Document } from '../document/document'
import type { BlockElement } from '../text/block-element'
import type { ParagraphItem } from '../text/item-contract'
import type { CParagraphNearPos } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'

/** What a call is about to change. */
export type ChangedObject = CBlockContainer | BlockElement | ParagraphItem | GraphicObjectBase

/** How drawings stand where the script runs. */
export interface DrawingPlaces {
  /** A drawing that stands nowhere yet, as it stands in text. Missing where text holds none. */
  readonly hold?: (graphic: GraphicObjectBase) => ParagraphItem | undefined
  remove(graphic: GraphicObjectBase): boolean
  setWrappingStyle(graphic: GraphicObjectBase, name: unknown): boolean
  addBreak(graphic: GraphicObjectBase, kind: unknown, position: unknown): boolean
  /** Only slides have places for drawings. */
  setPlaceholder?(graphic: GraphicObjectBase, placeholder: unknown): boolean
  /** In mm, where a new size means more than another transform. */
  setSize?(graphic: GraphicObjectBase, width: number, height: number): void
  /** Only sheets have cells: a column, a row, and how far the drawing begins inside of them. */
  setPosition?(graphic: GraphicObjectBase, place: readonly unknown[]): boolean
}

/** The editor in which a script runs, as its objects see it. */
export interface ScriptEditing {
  readonly kind: 'word' | 'slide' | 'cell'
  /** The text document of the page; missing in other editors. */
  readonly document?: Document
  readonly drawings: DrawingPlaces
  /** Nobody else holds the objects, and nothing around them forbids such a change. */
  mayChange(objects: readonly ChangedObject[], kind: LockCheckKind): boolean
  /** Makes the change; what stands in copied documents changes without history. */
  run<Result>(objects: readonly ChangedObject[], step: () => Result): Result
  /** The user's selection stands afterwards where it stood. */
  keepSelection<Result>(step: () => Result): Result
  /** Shows the user what lies between the places. Missing where no document does that. */
  select?(start: TextPlace, end: TextPlace): boolean
  /** Keeps a place until the run is over. */
  hold(place: CParagraphNearPos): CParagraphNearPos
}

let current: ScriptEditing | undefined
onResetEngine(() => (current = undefined))

/** Raised by each call that changes something: what was gathered of a text holds until then. */
export const scriptChanges = { count: 0 }

/** While `step` runs, calls of scripts go to this editor. */
export function withScriptEditing<Result>(editing: ScriptEditing, step: () => Result): Result {
  const outer = current
  current = editing
  try {
    return step()
  } finally {
    current = outer
  }
}

export function scriptEditing(): ScriptEditing {
  if (!current) throw new Error('No script is running')
  return current
}

/**
 * The one road of all that calls change in texts and drawings: the functions of the model ask nobody. Answers `refusal` where others
 * hold the objects or the document forbids it.
 */
export function change<Result, Refusal>(
  objects: readonly ChangedObject[],
  refusal: Refusal,
  step: () => Result,
  kind: LockCheckKind = LockCheckKind.CheckContent,
): Result | Refusal {
  const editing = scriptEditing()
  if (!editing.mayChange(objects, kind)) return refusal
  scriptChanges.count++
  return editing.run(objects, step)
}

/** Something is selected to be changed or read, and the user's selection comes back. */
export function keepSelection<Result>(step: () => Result): Result {
  return scriptEditing().keepSelection(step)
}
