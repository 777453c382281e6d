import { PDFNumber } from '@cantoo/pdf-lib'
import type { PaintLevel } from './paint-level'

/** Labels around a painted object, which say how it must be redacted. */
export const Label = {
  /** The object can't lose only a part. It is replaced with a picture if a mark touches it. */
  Fixed: 'RedactFixed',
  /**
   * A picture with a mask. `Scale` is the number of pixels that the mask has for each pixel of the picture, across or
   * down. It is missing for pictures whose data is in the content itself.
   */
  Masked: 'RedactMasked',
  /** The WebAssembly module would lose the fill colour, although it can read it. */
  Fill: 'RedactFill',
  /** The WebAssembly module would lose the outline colour, although it can read it. */
  Stroke: 'RedactStroke',
  /** Letters with an outline. Its width is the one in the content multiplied by `Scale`. */
  Outline: 'RedactOutline',
  /**
   * The object is blended with those below it, using the blend mode `Mode`. The WebAssembly module can't report blend
   * modes.
   */
  Blend: 'RedactBlend',
} as const
/** Names of the values that some labels contain. */
export const labelValues = { scale: 'Scale', mode: 'Mode' } as const

/** Text rendering modes that draw an outline without clipping. */
const outlinedModes: ReadonlySet<number> = new Set([1, 2])

/** Returns the labels for an object that is painted in the state `level`. */
export function labelsOfPainted(level: PaintLevel, isText = false): readonly string[] {
  const { hasMask, fill, stroke, textMode, matrix, blendMode } = level
  const labels: string[] = []
  if (hasMask || fill === 'tiles' || stroke === 'tiles') labels.push(Label.Fixed)
  if (fill === 'forgotten') labels.push(Label.Fill)
  if (stroke === 'forgotten') labels.push(Label.Stroke)
  const scale = Math.sqrt(Math.abs(matrix.a * matrix.d - matrix.b * matrix.c))
  if (isText && outlinedModes.has(textMode) && scale !== 1) {
    labels.push(`${Label.Outline} <</${labelValues.scale} ${PDFNumber.of(scale).toString()}>>`)
  }
  if (blendMode !== undefined) labels.push(`${Label.Blend} <</${labelValues.mode} (${blendMode})>>`)
  return labels
}
