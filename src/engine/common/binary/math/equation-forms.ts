import { needCode } from '../../base/needs-code'
import type { MemoryStream } from '../../base/memory-stream'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { ParagraphItem } from '../../../word/text/item-contract'
import type { MarkupNode } from '../../../word/math/text-forms/markup-node'
import type { CRunProps } from '../../../word/text/props/run-props'

/** What the format of a text says of its equations, while they are written. */
export interface EquationWriteForms {
  readonly stream: MemoryStream
  /** The text stands in a drawing. Others say nothing. */
  readonly isDrawing?: boolean
  /** Writes a record with them, as the text has them; nothing when none are set. */
  writeRunProps(type: number, props: Readonly<CRunProps>): void
}

export interface EquationReadForms {
  readonly stream: BinaryStreamReader
  readonly isDrawing?: boolean
  /** The document is compared with another one: nobody asks who changed it. */
  readonly isComparison?: boolean
  readRunProps(length: number): Readonly<CRunProps> | undefined
  /** Text that stands between two equations. */
  readText(length: number): ParagraphItem | readonly ParagraphItem[]
}

/** Reads and writes the bodies of math paragraphs. */
interface EquationCodec {
  write(forms: EquationWriteForms, item: ParagraphItem): void
  /** Undefined when no equation stands there. */
  read(forms: EquationReadForms, length: number): readonly ParagraphItem[] | undefined
  readMarkup(node: MarkupNode, language: MathMarkup): ParagraphItem
}

/** MathML, or what office programs write into HTML. */
export type MathMarkup = 'mathml' | 'office'

let codec: EquationCodec | undefined

/** Loads all that equations need. Whoever makes one without a file waits for this first. */
export async function loadEquations(): Promise<void> {
  codec = (await import('./equation-codec')).equationCodec
}

/**
 * Undefined, without having read anything, for what can only be kept: a damaged equation is no damage of the document. Throws
 * `NeedsCode` as long as the code is still to come.
 */
export function readMathPara(forms: EquationReadForms, length: number): readonly ParagraphItem[] | undefined {
  if (!codec) needCode(loadEquations)
  const { stream } = forms
  const { pos: start, damaged: wasDamaged } = stream
  stream.damaged = false
  const items = codec?.read(forms, length)
  const isWhole = items !== undefined && !stream.damaged
  stream.damaged = wasDamaged
  if (!isWhole) stream.seek(start)
  return isWhole ? items : undefined
}

/** Writes the body of an equation's record. Undefined before the code is there, when only its text can be written. */
export function mathParaWriter(forms: EquationWriteForms, equation: ParagraphItem): (() => void) | undefined {
  return codec && (() => codec?.write(forms, equation))
}

/** A new equation that stands nowhere yet. Throws `NeedsCode` as the other readers do; undefined where the code can't be had. */
export function readMathMarkup(node: MarkupNode, language: MathMarkup): ParagraphItem | undefined {
  if (!codec) needCode(loadEquations)
  return codec?.readMarkup(node, language)
}
