import { PDFNumber } from '@cantoo/pdf-lib'
import type { PaintLevel } from './paint-level'

/** They stand around something that is painted. */
export const Label = {
  /** It can't lose a part. When a mark touches it, it becomes a picture. */
  Fixed: 'RedactFixed',
  /** A picture that is clear in some places, because of a mask. */
  Masked: 'RedactMasked',
  /** The module would forget the colour, but can say which one it is. */
  Fill: 'RedactFill',
  Stroke: 'RedactStroke',
  /** Letters with an outline, which is `Scale` times as wide as the content says. */
  Outline: 'RedactOutline',
  /** It is blended with what lies below, in the way that `Mode` says. The module says that of nothing. */
  Blend: 'RedactBlend',
} as const
export const labelValues = { scale: 'Scale', mode: 'Mode' } as const

/** Ways in which letters are painted. */
const outlinedModes: ReadonlySet<number> = new Set([1, 2])

/** What has to be said of something that is painted now. */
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
