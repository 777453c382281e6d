import { onResetEngine } from '../base/reset-engine'
import type { PointerInput, PointerSender } from './pointer-state'

/** What the layers above say to input, and hear of it. Each member does nothing until somebody registers it. */
interface InputHooks {
  /** A view has taken the pointer for a drag. */
  pointerCaptured(): void
  pointerReleased(): void
  /** Every press, with the element that the pointer state names as its sender. */
  pressed(event: PointerInput, sender: PointerSender | undefined): void
  /** The pointer was let go outside the element that had captured it. */
  releasedOutside(event: PointerInput): void
  /** The text input has followed the caret to another place. */
  caretMoved(): void
  /** A press on a text document is over; whether text is selected now. */
  clicked(isTextSelected: boolean): void
  /** The editor is in a state in which touches are not for it. */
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

/** Puts the given members in place of those that were registered before. */
export function registerInputHooks(hooks: Partial<InputHooks>): void {
  Object.assign(inputHooks, hooks)
}

onResetEngine(() => registerInputHooks(noHooks))
