import { onResetEngine } from '../base/reset-engine'
import type { PointerInput, PointerSender } from './pointer-state'

/** Callbacks from input handling to higher layers. Each one does nothing until it is registered. */
interface InputHooks {
  /** Called when a view has captured the pointer for a drag. */
  pointerCaptured(): void
  pointerReleased(): void
  /** Called on every press, with the element that becomes `pointerState.sender`. */
  pressed(event: PointerInput, sender: PointerSender | undefined): void
  /** Called when the pointer is released outside the element that had captured it. */
  releasedOutside(event: PointerInput): void
  /** Called when the hidden text area has followed the caret to another position. */
  caretMoved(): void
  /** Called when a press on a text document has ended. */
  clicked(isTextSelected: boolean): void
  /** Whether the editor is in a state in which it ignores touches. */
  refusesTouches(): boolean
}

const noHooks: InputHooks = {
  pointerCaptured() {},
  pointerReleased() {},
  pressed() {},
  releasedOutside() {},
  caretMoved() {},
  clicked() {},
  refusesTouches: () => false,
}

export const inputHooks: Readonly<InputHooks> = { ...noHooks }

/** Replaces the given callbacks and keeps the others. */
export function registerInputHooks(hooks: Partial<InputHooks>): void {
  Object.assign(inputHooks, hooks)
}

onResetEngine(() => registerInputHooks(noHooks))
