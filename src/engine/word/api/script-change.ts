import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { onResetEngine } from '../../common/base/reset-engine'
import type { CBlockContainer } from '../blocks/block-container'
import type { Document } from '../document/document'
import type { BlockElement } from '../text/block-element'
import type { ParagraphItem } from '../text/item-contract'
import type { HeaderDrafts } from './header-drafts'
import type { CParagraphNearPos } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'

/** Object that a script is about to change. */
export type ChangedObject = CBlockContainer | BlockElement | ParagraphItem | GraphicObjectBase

/** Functions for drawings in the editor in which a script runs. */
export interface DrawingPlaces {
  /** Returns the item with which a new drawing is added to a text. Missing if texts can't contain drawings. */
  readonly hold?: (graphic: GraphicObjectBase) => ParagraphItem | undefined
  remove(graphic: GraphicObjectBase): boolean
  setWrappingStyle(graphic: GraphicObjectBase, name: unknown): boolean
  addBreak(graphic: GraphicObjectBase, kind: unknown, position: unknown): boolean
  /** Makes a drawing a placeholder. Only on slides. */
  setPlaceholder?(graphic: GraphicObjectBase, placeholder: unknown): boolean
  /** Changes the size, in mm. Missing if only the transform has to be changed. */
  setSize?(graphic: GraphicObjectBase, width: number, height: number): void
  /**
   * Moves a drawing. Only on sheets: `position` contains the column, the offset in it, the row and the offset in it.
   * Offsets are in EMU.
   */
  setPosition?(graphic: GraphicObjectBase, position: readonly unknown[]): boolean
}

/** Editor in which a script runs, as the script's objects use it. */
export interface ScriptEditing {
  readonly kind: 'word' | 'slide' | 'cell'
  /** Text document that is open. Missing in other editors. */
  readonly document?: Document
  readonly drawings: DrawingPlaces
  /** Missing in editors without headers. */
  readonly headerDrafts?: HeaderDrafts
  /** Whether the objects may be changed: no other user is editing them, and nothing around them forbids it. */
  mayChange(objects: readonly ChangedObject[], kind: LockCheckKind): boolean
  /** Runs a change. Changes in copied documents aren't recorded for undo. */
  run<Result>(objects: readonly ChangedObject[], step: () => Result): Result
  /** Runs a step and then restores the user's selection. */
  keepSelection<Result>(step: () => Result): Result
  /** Selects the text between two places, so that the user sees it. Missing in editors that don't support this. */
  select?(start: TextPlace, end: TextPlace): boolean
  /** Keeps a place up to date until the script has ended. */
  hold(place: CParagraphNearPos): CParagraphNearPos
}

let current: ScriptEditing | undefined
onResetEngine(() => (current = undefined))

/** Number of changes by scripts so far. Collected information about a text is valid until it increases. */
export const scriptChanges = { count: 0 }

/** Makes an editor the current one for scripts while `step` runs. */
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
 * Runs a change of texts or drawings for a script. All such changes have to use this function, because the functions of
 * the model check no permissions. Returns `refusal` if another user is editing the objects or if the document forbids
 * the change.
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

/** Runs a step that selects something, and then restores the user's selection. */
export function keepSelection<Result>(step: () => Result): Result {
  return scriptEditing().keepSelection(step)
}
