/**
 * What the keyboard is for: text; plain text without capitals and corrections, as in formulas; keys only, so that the
 * soft keyboard stays away; or nothing.
 */
export type InputKind = 'text' | 'plain' | 'keys' | 'none'

/** The text on both sides of the caret, from the same paragraph or cell. */
export interface TextAroundCaret {
  /** Both are empty when unknown. */
  readonly before: string
  readonly after: string
  /** A selection lies between them, which whatever is typed replaces. */
  readonly hasSelection?: boolean
}

/** Who receives what is typed. Each editor registers one, with `TextInputArea.setTarget`. Lengths are in UTF-16 units. */
export interface TextInputTarget {
  /** At most `max` on each side. */
  textAroundCaret(max: number): TextAroundCaret
  /**
   * What arrow keys pass from the caret over so much of that text, with what the text leaves out; a negative length leads back.
   * Missing: it leaves nothing out.
   */
  textPassed?(length: number): string
  /**
   * Removes so much on each side of the caret, and the selection, and inserts the text. The last `composing` characters
   * before the caret, which may reach back over what stood there already, are still being composed: shown underlined,
   * and one undo step with whatever replaces them until `endComposition`. Arrow keys can come in between: keyboards also
   * move the caret inside of what they compose.
   */
  replaceAroundCaret(before: number, after: number, text: string, composing: number): void
  endComposition(): void
  /** True when the key was taken. Without this the editor's key element gets the key. */
  keyDown?(event: KeyboardEvent): boolean
  inputKind(): InputKind
}

/** A target that only takes what is added to its text; Backspace and Delete reach it as keys. */
interface EnterTextTarget {
  enterText(codePoints: readonly number[]): void
  keyDown?(event: KeyboardEvent): boolean
  inputKind(): InputKind
}

export type InputTarget = TextInputTarget | EnterTextTarget

/** Keys that the text input presses by itself, with their numbers. */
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
