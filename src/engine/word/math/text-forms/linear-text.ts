import { validCodePoint } from '../../text/run/character-classes'
import type { CTextRun } from '../../text/run/text-run'
import type { CMathObject } from '../objects/math-object'
import { noSign } from '../objects/object-props'

/** Part of a formula in one line. */
export interface CLinearTextPiece {
  readonly text: string
  /** A run that looks like the text. Missing: as new text does. */
  readonly style?: CTextRun | undefined
  /** Stands in the place of text, and comes back as it was. */
  readonly object?: CMathObject
}

/** A character that knows how it looks, or an object. */
export type LinearCharacter = CLinearTextPiece

/** One by one, as whole code points. */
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

/** A sign that an object says by its code point; damaged files have any number there. Empty for none. */
export function characterOf(code: number | undefined, usual: number): string {
  return code === noSign ? '' : String.fromCodePoint(validCodePoint(code ?? usual))
}
