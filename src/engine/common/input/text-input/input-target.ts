/**
 * Kind of input that a target needs:
 * - "text": text with automatic capitals and corrections
 * - "plain": text without them, such as a formula
 * - "keys": key presses only, so the soft keyboard stays closed
 * - "none": no input
 */
export type InputKind = 'text' | 'plain' | 'keys' | 'none'

/** Text before and after the caret, from the same paragraph or cell. Both are empty if the text isn't known. */
export interface TextAroundCaret {
  readonly before: string
  readonly after: string
  /** Whether a selection lies between `before` and `after`. Typed text replaces it. */
  readonly hasSelection?: boolean
  /** Whether the left arrow key leads to the text after the caret, as in Hebrew paragraphs. */
  readonly isRightToLeft?: boolean
}

/** Receiver of typed text. Each editor registers one with `TextInputArea.setTarget`. Lengths are in UTF-16 units. */
export interface TextInputTarget {
  /** Returns at most `max` units on each side of the caret. */
  textAroundCaret(max: number): TextAroundCaret
  /**
   * Returns everything that arrow keys pass when the caret moves by `length` units of the text from textAroundCaret(),
   * including what that text leaves out. A negative `length` moves back. Missing if that text leaves nothing out.
   */
  textPassed?(length: number): string
  /**
   * Replaces `before` units before the caret, the selection, and `after` units after the caret with `text`.
   * The last `composing` units before the caret are still being composed, and can include text that was there before.
   * They are underlined, and form one undo step with whatever replaces them until endComposition(). Arrow keys can come
   * in between, because keyboards also move the caret inside the composed text.
   */
  replaceAroundCaret(before: number, after: number, text: string, composing: number): void
  endComposition(): void
  /**
   * Moves the caret by one character, without leaving the text. `selects` extends the selection. Returns false if no
   * text is edited. Then, or if the method is missing, an arrow key is pressed. Needed where arrow keys can also do
   * something else.
   */
  stepCaret?(isBack: boolean, selects: boolean): boolean
  /** Returns whether the key was handled. If the method is missing, the editor's key element gets the key. */
  keyDown?(event: KeyboardEvent): boolean
  inputKind(): InputKind
}

/** Simple target that only receives inserted text. Backspace and Delete are sent to it as keys. */
interface EnterTextTarget {
  typeText(codePoints: readonly number[]): void
  keyDown?(event: KeyboardEvent): boolean
  inputKind(): InputKind
}

export type InputTarget = TextInputTarget | EnterTextTarget

/** Keys that the text input can press itself, with their key codes. */
export const TypedKey = {
  Backspace: 8,
  Enter: 13,
  ArrowLeft: 37,
  ArrowRight: 39,
  Delete: 46,
  a: 65,
  y: 89,
  z: 90,
} as const
export type TypedKey = keyof typeof TypedKey
