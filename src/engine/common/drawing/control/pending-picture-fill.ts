import type { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CFillSpec, CPictureFillSpec } from '../format/fills'
import type { CLineSpec } from '../format/lines'

/** Something of a drawing or a text, as it is now, and what puts another one in its place. */
interface Held<Value> {
  readonly value: Readonly<Value> | undefined
  set(value: Value): void
}

/** What a picture is meant for that is still on its way. */
interface PendingPictureFillTarget {
  readonly fill?: Held<CFillSpec>
  /** Then neither the fill nor any text is meant. */
  readonly line?: Held<CLineSpec>
  readonly picture?: Held<CPictureFillSpec>
  /** The text of the paragraph is meant, or without one the background of the cell and the table. */
  readonly isForText?: boolean
  readonly isForBullet?: boolean
  readonly paragraph?: Held<CParagraphProps>
  readonly cell?: Held<CFillSpec>
  readonly table?: Held<CFillSpec>
}

/** What the upload answers when there is no picture. */
const failed = 'error'

/** The picture has come: it goes into every target that is still filled with one. `id`: what drawings call it. */
export function applyUploadedPicture(target: PendingPictureFillTarget, id: string): void {
  if (id === failed) return
  const { fill, line, picture, isForText, isForBullet, paragraph, cell, table } = target
  const shown = (before: Readonly<CPictureFillSpec>): CPictureFillSpec =>
    Object.assign(before.copy(), { rasterImageId: id })
  const filled = (before: Readonly<CFillSpec> | undefined): CFillSpec | undefined =>
    before?.fill instanceof CPictureFillSpec ? Object.assign(before.copy(), { fill: shown(before.fill) }) : undefined
  const putFill = (held: Held<CFillSpec> | undefined): void => {
    const next = filled(held?.value)
    if (next) held?.set(next)
  }
  if (!line) putFill(fill)
  const lineFill = filled(line?.value?.fill)
  if (line?.value && lineFill) line.set(Object.assign(line.value.copy(), { fill: lineFill }))
  if (picture?.value) picture.set(shown(picture.value))
  if (isForText && !line && !paragraph) for (const held of [cell, table]) putFill(held)

  const props = paragraph?.value
  if (!props) return
  const next = props.copy()
  const textFill = isForText && !line ? filled(props.DefaultRunPr?.Unifill) : undefined
  if (textFill) next.DefaultRunPr = Object.assign(props.DefaultRunPr!.copy(), { Unifill: textFill })
  const hasPictureBullet = isForBullet && props.Bullet?.pictureId !== undefined
  if (hasPictureBullet) next.Bullet = Object.assign(props.Bullet.copy(), { pictureId: id })
  if (textFill || hasPictureBullet) paragraph.set(next)
}
