/** What the screens change in the selected drawings. */
import { applyDrawingProps } from '../../../common/drawing/control/apply-properties'
import {
  zyl_CFillBlip,
  zyl_CImgProperty,
  type zyl_CShapeProperty,
} from '../../../common/drawing/control/interface-records'
import { whenLoaded } from '../../../common/page/picture-upload'
import type { SheetHistoryPoint } from '../../model/history/sheet-history-point'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** While a slider is dragged: its first value, those that follow, and the last one. */
export type PreviewPhase = 'start' | 'on' | 'end' | 'off'

interface Preview {
  phase: PreviewPhase
  /** What the values so far have come to. */
  point: SheetHistoryPoint | undefined
}

const previews = new WeakMap<SheetDrawingObjects, Preview>()

function previewOf(objects: SheetDrawingObjects): Preview {
  let preview = previews.get(objects)
  if (!preview) previews.set(objects, (preview = { phase: 'off', point: undefined }))
  return preview
}

export function setPreviewPhase(objects: SheetDrawingObjects, phase: PreviewPhase): void {
  const preview = previewOf(objects)
  if (phase === 'start' || phase === 'off') preview.point = undefined
  preview.phase = phase
}

/** All values of a slider's drag are one step: each takes the place of the one before. */
export function applyWithPreview(objects: SheetDrawingObjects, apply: () => void): void {
  const preview = previewOf(objects)
  const { history } = objects.sheet.workbook
  const before = history.points[history.currentIndex]
  if (preview.phase !== 'off' && preview.point && preview.point === before) {
    history.undo()
    history.points.splice(history.currentIndex + 1)
  }
  const last = history.points[history.currentIndex]
  apply()
  const now = history.points[history.currentIndex]
  preview.point = preview.phase === 'off' || preview.phase === 'end' || now === last ? undefined : now
  if (preview.phase === 'end') preview.phase = 'off'
}

/** The picture that was asked for last; an earlier one that comes later is not wanted any more. */
const wantedPictures = new WeakMap<SheetDrawingObjects, object>()

/** Fields that are not set stay as they are. A new picture is shown when it has come. */
export function applyPictureProps(objects: SheetDrawingObjects, props: zyl_CImgProperty | zyl_CShapeProperty): void {
  const picture = pictureIn(props)
  if (picture === undefined) return applyWithPreview(objects, () => applyDrawingProps(objects.controller, props))
  wantedPictures.set(objects, props)
  void whenLoaded(objects.book.editor, [picture], () => {
    if (wantedPictures.get(objects) !== props) return
    wantedPictures.delete(objects)
    applyDrawingProps(objects.controller, props)
  })
}

function pictureIn(props: zyl_CImgProperty | zyl_CShapeProperty): string | undefined {
  const isPicture = props instanceof zyl_CImgProperty
  const shape = isPicture ? props.ShapeProperties : props
  const fills = [shape?.fill, shape?.TextArt?.fill].map(fill => fill?.fill)
  const [first] = fills.flatMap(fill => (fill instanceof zyl_CFillBlip && fill.url ? fill.url : []))
  return (isPicture ? props.ImageUrl : undefined) ?? first
}
