import { needCode } from '../../base/needs-code'
import type { MemoryStream } from '../../base/memory-stream'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { MarkupNode } from '../../../word/math/text-forms/markup-node'
import type { CRunProps } from '../../../word/text/props/run-props'

/** Format of the text around an equation, for the writer of equations. */
export interface EquationWriteForms {
  readonly stream: MemoryStream
  /** Whether the text is in a drawing. */
  readonly isDrawing?: boolean
  /** Writes run properties as a record, in the format of the surrounding text. Writes nothing if none are set. */
  writeRunProps(type: number, props: Readonly<CRunProps>): void
}

export interface EquationReadForms {
  readonly stream: BinaryStreamReader
  readonly isDrawing?: boolean
  /** Whether the document is only read to be compared with another one. Its tracked changes are then ignored. */
  readonly isComparison?: boolean
  readRunProps(length: number): Readonly<CRunProps> | undefined
  /** Reads ordinary text between two equations. */
  readText(length: number): ParagraphItem | readonly ParagraphItem[]
}

/** Reads and writes the bodies of math paragraphs. */
interface EquationCodec {
  write(forms: EquationWriteForms, item: ParagraphItem): void
  /** Returns undefined if there is no equation. */
  read(forms: EquationReadForms, length: number): readonly ParagraphItem[] | undefined
  /** Returns the equation that the markup describes. It is not in any text yet. */
  readMarkup(node: MarkupNode, language: MathMarkup): ParagraphItem
  /** Returns an equation from its linear format. It looks like `look`, but in the font of equations. */
  readText(text: string, look: Readonly<CRunProps>): ParagraphItem
}

/** MathML, or the markup that office programs write into HTML. */
export type MathMarkup = 'mathml' | 'office'

let codec: EquationCodec | undefined

/** Loads the code for equations. Must be awaited before an equation is created that doesn't come from a file. */
export async function loadEquations(): Promise<void> {
  codec = (await import('./equation-codec')).equationCodec
}

/**
 * Returns the code for equations. Throws `NeedsCode` if it must be loaded first. Returns undefined if it can't be loaded.
 */
export function equationCode(): EquationCodec | undefined {
  if (!codec) needCode(loadEquations)
  return codec
}

/**
 * Reads a math paragraph. Returns undefined, with the stream unmoved, if it can only be kept unread. A damaged equation
 * doesn't make the document damaged. Throws `NeedsCode` if the code for equations must be loaded first.
 */
export function readMathPara(forms: EquationReadForms, length: number): readonly ParagraphItem[] | undefined {
  const code = equationCode()
  const { stream } = forms
  const { pos: start, damaged: wasDamaged } = stream
  stream.damaged = false
  const items = code?.read(forms, length)
  const isWhole = items !== undefined && !stream.damaged
  stream.damaged = wasDamaged
  if (!isWhole) stream.seek(start)
  return isWhole ? items : undefined
}

/**
 * Returns a function that writes the body of an equation's record. Undefined before the code is loaded: then only the
 * text of the equation can be written.
 */
export function mathParaWriter(forms: EquationWriteForms, equation: ParagraphItem): (() => void) | undefined {
  return codec && (() => codec?.write(forms, equation))
}
