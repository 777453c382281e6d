import {
  HorizontalOverflow,
  TextAnchor,
  VerticalOverflow,
  VerticalText,
} from '../../common/base/constants/drawing-codes'
import { noFill } from '../../common/drawing/format/fills'
import { CLineSpec } from '../../common/drawing/format/lines'
import { CNvCommonProps } from '../../common/drawing/format/non-visual-properties'
import { CShapeProps } from '../../common/drawing/format/shape-properties'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CTransform2D } from '../../common/drawing/format/transform'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import { CDrawingProps, drawingFields } from '../../common/drawing/objects/drawing-props'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { addTextContent } from '../../common/drawing/objects/shape/shape-factory'
import { insertAtPlace, insertItems, replaceItem, detachItems } from '../text/containers/item-rows'
import { CDrawingExtent, CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { correctContent } from '../text/paragraph/content-correction'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { CParagraphSpacing } from '../text/props/indent-spacing'
import { Jc } from '../text/props/paragraph-props'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { removeItems } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { isTypedInto } from './control-locks'
import { controlRects, frameAround } from './control-place'
import { controlFields, kindOfControl } from './control-settings'
import type { CInlineContentControl } from './inline-control'

/** Width and height in mm. */
interface Size {
  readonly width: number
  readonly height: number
}

const frameProps = {
  anchor: TextAnchor.ctr,
  anchorCtr: false,
  lIns: 0,
  tIns: 0,
  rIns: 0,
  bIns: 0,
  numCol: 1,
  spcCol: 0,
  rtlCol: false,
  rot: 0,
  vert: VerticalText.horz,
  horzOverflow: HorizontalOverflow.clip,
  vertOverflow: VerticalOverflow.clip,
  spcFirstLastPara: false,
  compatLnSpc: true,
  forceAA: false,
  fromWordArt: false,
}

/** Smallest width, in mm, of a frame for typed text. There is room for a name in it. */
const leastWidth = 50

/** Returns the current size of a form. A form for typed text is at least `leastWidth` wide. */
function usualSize(control: CInlineContentControl): Size {
  const [rect] = controlRects(control, control.paragraph?.parts[0]?.page ?? 0)
  const least = isTypedInto(control.settings) ? leastWidth : 0
  return { width: Math.max(rect?.width ?? 0, least), height: rect?.height ?? 0 }
}

/**
 * Puts a form into its own frame in the line, which keeps its size whatever is typed. Returns undefined if the control
 * isn't a form or already has a frame.
 */
export function putFormIntoFrame(
  control: CInlineContentControl,
  size = usualSize(control),
): CParagraphDrawing | undefined {
  const { paragraph } = control
  if (!control.isForm || !paragraph || containerOf(paragraph.parent)?.isFixedForm) return undefined
  const shape = createFrame(size)
  const [inner] = addTextContent(shape).content
  if (!isParagraph(inner)) return undefined
  drawingFields.bodyPr.set(shape, new CTextBodyProps(frameProps))
  paragraphFields.Spacing.set(inner, new CParagraphSpacing({ Before: 0, After: 0, Line: 1 }))
  paragraphFields.Jc.set(inner, kindOfControl(control.settings) === 'checkBox' ? Jc.Center : Jc.Left)
  const drawing = new CParagraphDrawing()
  drawing.extent = new CDrawingExtent({ Width: size.width, Height: size.height }).share()
  drawing.docPr = new CNvCommonProps({ form: true }).share()
  drawing.graphic = shape
  runWithoutTrackedRevisions(() => {
    const run = new CTextRun(paragraph)
    run.fill([drawing])
    replaceItem(control, [run])
    insertItems(inner, 0, [control])
  })
  correctContent(paragraph)
  correctContent(inner)
  keepFontSize(control)
  return drawing
}

function createFrame({ width, height }: Size): Shape {
  const spPr = new CShapeProps({
    geometry: presetGeometry('rect'),
    xfrm: new CTransform2D({ offX: 0, offY: 0, extX: width, extY: height }),
    fill: noFill(),
    ln: new CLineSpec({ fill: noFill() }),
  })
  const shape = new Shape()
  shape.props = new CDrawingProps({ spPr, isWordShape: true, deleted: false }).share()
  return shape
}

/**
 * Puts a form back into the line and removes its frame. Returns false if the form has no frame of its own, or if it is
 * a picture, which always has the size of its frame.
 */
export function takeFormOutOfFrame(control: CInlineContentControl): boolean {
  const { paragraph } = control
  const drawing = frameAround(control)
  if (!drawing || !paragraph || control.parent !== paragraph || kindOfControl(control.settings) === 'picture')
    return false
  const { run, paragraph: outer } = drawing
  if (!run || !outer) return false
  const position = run.elements.indexOf(drawing)
  runWithoutTrackedRevisions(() => {
    detachItems(paragraph, paragraph.content.indexOf(control))
    removeItems(run, position, 1)
    insertAtPlace({ run, position }, [control])
  })
  correctContent(outer)
  keepFontSize(control)
  return true
}

/** Turns off the automatic font size, because the size that fits one place doesn't fit another. */
function keepFontSize(control: CInlineContentControl): void {
  const { textForm } = control.settings
  if (!textForm?.autoFit) return
  const changed = textForm.copy()
  changed.autoFit = undefined
  controlFields.textForm.set(control, changed)
}
