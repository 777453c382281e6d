import { validCodePoint } from '../../text/run/character-classes'
import type { CTextRun } from '../../text/run/text-run'
import type { CMathObject } from '../objects/math-object'
import { noSign } from '../objects/object-props'
import { textOfMathElement } from '../text/math-elements'
import { hasPropsOfStart, mathPropsOf } from '../text/math-run-props'

/** A part of a formula that is written in one line. */
export interface CLinearTextPiece {
  readonly text: string
  /** A run with the formatting of the text. Undefined for the formatting of new text. */
  readonly style?: CTextRun | undefined
  /** An object or unknown content of a file between pieces of text. It is kept as it is when the pieces are read. */
  readonly object?: CMathObject | CTextRun
}

/** Returns the characters of a run. Unknown content of a file, which has no text, is in pieces of its own. */
export function piecesOfElements(run: CTextRun, start = 0, end = run.elements.length): readonly CLinearTextPiece[] {
  const style = start > 0 && hasPropsOfStart(mathPropsOf(run)) ? run.createAlike() : run
  const pieces: CLinearTextPiece[] = []
  let text = ''
  const endText = (): void => {
    if (text !== '') pieces.push({ text, style })
    text = ''
  }
  for (const element of run.elements.slice(start, end)) {
    const written = textOfMathElement(element)
    if (written !== undefined) {
      text += written
      continue
    }
    endText()
    const object = run.createAlike()
    object.fill([element.copy()])
    pieces.push({ text: '', object })
  }
  endText()
  return pieces
}

/** A single character with its formatting, or an object. */
export type LinearCharacter = CLinearTextPiece

/** Splits pieces into single characters, which are whole code points. */
export function charactersOf(pieces: readonly CLinearTextPiece[]): readonly LinearCharacter[] {
  const characters: LinearCharacter[] = []
  for (const piece of pieces) {
    if (piece.object) characters.push(piece)
    else for (const text of piece.text) characters.push({ text, style: piece.style })
  }
  return characters
}

export function textOfPieces(pieces: readonly CLinearTextPiece[]): string {
  return pieces.map(({ text }) => text).join('')
}

/** Returns the character for a code point of an object, or "" for `noSign`. Damaged files can contain any number. */
export function characterOf(code: number | undefined, usual: number): string {
  return code === noSign ? '' : String.fromCodePoint(validCodePoint(code ?? usual))
}
