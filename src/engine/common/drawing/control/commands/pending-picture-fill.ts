import type { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { CFillSpec, CPictureFillSpec } from '../../format/fills'
import type { CLineSpec } from '../../format/lines'

/** A property with its current value and a function that replaces it. */
interface EditedProperty<Value> {
  readonly value: Readonly<Value> | undefined
  set(value: Value): void
}

/** Properties that an uploaded picture is intended for. */
interface PendingPictureFillTarget {
  readonly fill?: EditedProperty<CFillSpec>
  /** If set, `fill` and `isForText` are ignored. */
  readonly line?: EditedProperty<CLineSpec>
  readonly picture?: EditedProperty<CPictureFillSpec>
  /**
   * Whether the text of `paragraph` gets the picture or, if there is no paragraph, the background of `cell` and
   * `table`.
   */
  readonly isForText?: boolean
  readonly isForBullet?: boolean
  readonly paragraph?: EditedProperty<CParagraphProps>
  readonly cell?: EditedProperty<CFillSpec>
  readonly table?: EditedProperty<CFillSpec>
}

/** Result of an upload that has failed. */
const failed = 'error'

/**
 * Sets an uploaded picture in all target properties that still have a picture. `id` is the name by which drawings refer
 * to it.
 */
export function applyUploadedPicture(target: PendingPictureFillTarget, id: string): void {
  if (id === failed) return
  const { fill, line, picture, isForText, isForBullet, paragraph, cell, table } = target
  const shown = (before: Readonly<CPictureFillSpec>): CPictureFillSpec =>
    Object.assign(before.copy(), { rasterImageId: id })
  const filled = (before: Readonly<CFillSpec> | undefined): CFillSpec | undefined =>
    before?.fill instanceof CPictureFillSpec ? Object.assign(before.copy(), { fill: shown(before.fill) }) : undefined
  const putFill = (field: EditedProperty<CFillSpec> | undefined): void => {
    const next = filled(field?.value)
    if (next) field?.set(next)
  }
  if (!line) putFill(fill)
  const lineFill = filled(line?.value?.fill)
  if (line?.value && lineFill) line.set(Object.assign(line.value.copy(), { fill: lineFill }))
  if (picture?.value) picture.set(shown(picture.value))
  if (isForText && !line && !paragraph) for (const field of [cell, table]) putFill(field)

  const props = paragraph?.value
  if (!props) return
  const next = props.copy()
  const textFill = isForText && !line ? filled(props.DefaultRunPr?.Unifill) : undefined
  if (textFill) next.DefaultRunPr = Object.assign(props.DefaultRunPr!.copy(), { Unifill: textFill })
  const hasPictureBullet = isForBullet && props.Bullet?.pictureId !== undefined
  if (hasPictureBullet) next.Bullet = Object.assign(props.Bullet.copy(), { pictureId: id })
  if (textFill || hasPictureBullet) paragraph.set(next)
}
