/** Developer page for drawings that can be selected, dragged, drawn and filled with text, as in all editors. */

import { c_oZylFill, c_oZylStrokeType } from '../../engine/common/base/constants/drawing-codes'
import { installPlatform, sizeCanvas } from '../../engine/common/base/platform'
import { applyDrawingProps } from '../../engine/common/drawing/control/commands/apply-properties'
import { runSelectionCommand } from '../../engine/common/drawing/control/commands/command-protocol'
import { cancelPress, pointerDown, pointerMove, pointerUp } from '../../engine/common/drawing/control/controller'
import { describeSelection } from '../../engine/common/drawing/control/commands/describe-selection'
import { startDrawing } from '../../engine/common/drawing/control/commands/drawing-tools'
import { buildGroup } from '../../engine/common/drawing/control/commands/grouping'
import { endDrawingTool, startEraser, startPen } from '../../engine/common/drawing/control/commands/ink-tools'
import {
  zyl_CFillSolid,
  zyl_CShapeFill,
  zyl_CShapeProperty,
} from '../../engine/common/drawing/control/commands/interface-records'
import { drawOverlay } from '../../engine/common/drawing/control/overlay'
import { canMergeShapes, mergeShapes } from '../../engine/common/drawing/control/commands/merge-shapes'
import { nudgeSelection } from '../../engine/common/drawing/control/commands/nudge'
import type { DrawingView } from '../../engine/common/drawing/control/owner'
import { PlainPage } from '../../engine/common/drawing/control/plain-page.test-model'
import { currentPointer } from '../../engine/common/drawing/control/gestures/pointer-state'
import { clearSelection, selectDrawing } from '../../engine/common/drawing/control/selection/selection'
import { DrawingInput } from '../../engine/common/drawing/control/text/text-input'
import { removeSelection } from '../../engine/common/drawing/control/text/text-commands'
import { syncTextCursor, textOf } from '../../engine/common/drawing/control/text/text-target'
import { getTouchAnswers, takesFinger } from '../../engine/common/drawing/control/gestures/touch-answers'
import { zyl_CColor } from '../../engine/common/drawing/format/interface-colors'
import { zyl_CStroke } from '../../engine/common/drawing/format/stroke-conversion'
import { setHitDistances } from '../../engine/common/drawing/geometry/hit-distances'
import { pagePlatform } from '../../engine/common/editor/page-platform'
import { CanvasGraphics } from '../../engine/common/graphics/canvas-graphics'
import { Matrix2D, type Point } from '../../engine/common/graphics/matrix-2d'
import { OverlayCanvas } from '../../engine/common/graphics/overlay-canvas'
import { TrackDrawer } from '../../engine/common/graphics/track-drawer'
import { imageLoader } from '../../engine/common/images/image-loader'
import { onPointerDown, onPointerMove, onPointerUp } from '../../engine/common/input/pointer-state'
import { TextInputArea } from '../../engine/common/input/text-input/text-input-area'
import type { FingerTrack } from '../../engine/common/input/touch/gestures'
import { MobileTouchManagerBase } from '../../engine/common/input/touch/mobile-touch-manager'
import { MobileTouchDelegateBase, type SelectionBounds } from '../../engine/common/input/touch/touch-delegate'
import type { ScrollerState } from '../../engine/common/input/touch/touch-scroller'
import { loadFontsForText } from '../../engine/common/libfont/font-loader'
import { setFontSettings } from '../../engine/common/libfont/font-settings'
import { sampleDrawings, samplePicture } from './sample-files/drawings'
import { sheetViewPort } from './support/sheet-view-port'
import { element } from './support/text-page'

// Shows one page of drawings on a page canvas, with an overlay canvas for what drawOverlay paints,
// and sends input and button commands to the page's controller. Mouse and finger events arrive in
// view pixels, are turned into millimetres of the sheet by toSheet, and end in the same pointer
// functions. The zoom and the offset are shared by drawing and hit testing, so both go through
// pixelsPerMm. Commands change the page or its controller first, and show then paints everything
// again, while scrolling only moves the sheet element.
installPlatform(pagePlatform)

/** Size of the sheet, in mm. */
const sheet = { width: 98, height: 260 }
const view = element('view')
const sheetElement = element('sheet')
const canvas = element('page') as HTMLCanvasElement
const overlayCanvas = element('overlay') as HTMLCanvasElement
const page = new PlainPage()
const { controller } = page
const textInput = new TextInputArea(document, { caretId: 'caret', keyElement: view })
const overlay = new OverlayCanvas(overlayCanvas)
/** Zoom in per cent. */
let zoom = 100
/**
 * Place of the sheet's top left corner in the view, in CSS pixels. An x of -40 means that the
 * first 40 pixels of the sheet are scrolled out on the left.
 */
let offset: Point = { x: 0, y: 0 }

/**
 * At a zoom of 100 the sheet is exactly as wide as the view. A view of 392 pixels gives 392 / 98 =
 * 4 pixels per mm, and a zoom of 150 makes that 6. The width is read at each call, so a resized
 * view needs no extra bookkeeping.
 */
const pixelsPerMm = (): number => (view.clientWidth / sheet.width) * (zoom / 100)

/**
 * The rectangle leaves out the offset, because show makes the overlay as large as the whole sheet.
 * It is computed in a function so that the drawer can ask again after a change of zoom.
 */
const drawer = new TrackDrawer(overlay, () => {
  const scale = pixelsPerMm()
  return { left: 0, top: 0, right: sheet.width * scale, bottom: sheet.height * scale, ...sheet }
})

/**
 * True from the first request for a new overlay until showOverlay runs. Further requests before
 * that animation frame are dropped, so many pointer moves cost one drawing.
 */
let isOverlayStale = false

const drawingView: DrawingView = {
  drawer,
  // Event handlers convert with toSheet before they call the controller, so points are already in
  // sheet coordinates here.
  toPage: point => point,
  redrawOverlay() {
    if (isOverlayStale) return
    isOverlayStale = true
    requestAnimationFrame(showOverlay)
  },
  viewPort: sheetViewPort(pixelsPerMm, { toScreen: toView, toPage: point => ({ ...toSheet(point), page: 0 }) }),
}
page.view = drawingView

/**
 * With 4 pixels per mm and an offset of -40, a sheet x of 25 becomes 25 * 4 - 40 = 60.
 */
function toView({ x, y }: Point): Point {
  return { x: x * pixelsPerMm() + offset.x, y: y * pixelsPerMm() + offset.y }
}

/**
 * Inverse of toView: the view x of 60 from the same example gives (60 + 40) / 4 = 25 mm. A change
 * to one of the two functions needs the matching change in the other.
 */
function toSheet({ x, y }: Point): Point {
  return { x: (x - offset.x) / pixelsPerMm(), y: (y - offset.y) / pixelsPerMm() }
}

function showOverlay(): void {
  // Reset before drawing, so that a request made while the overlay is painted still gets a frame
  // of its own.
  isOverlayStale = false
  overlay.clearOverlay()
  drawOverlay(controller, drawer, 0)
}

/**
 * Paints the whole state again after a change of zoom, size, fonts or drawings. The canvases are
 * sized before anything is painted, since a canvas loses its content when its size is set.
 */
function show(): void {
  const scale = pixelsPerMm()
  const [width, height] = [sheet.width * scale, sheet.height * scale]
  sheetElement.style.transform = `translate(${offset.x}px,${offset.y}px)`
  // Both canvases cover the full sheet and not just the visible part, which is why scrollByOffset
  // can move the element without painting.
  sizeCanvas(overlayCanvas, width, height)
  sizeCanvas(canvas, width, height)
  const context = canvas.getContext('2d')
  if (!context) return
  // One screen pixel expressed in mm, so 0.25 at 4 pixels per mm. This is the setting for the
  // mouse; pointer sets it again for each event.
  setHitDistances(1 / scale, false)
  page.draw(
    new CanvasGraphics(context, {
      width: canvas.width,
      height: canvas.height,
      widthMm: sheet.width,
      heightMm: sheet.height,
    }),
  )
  // The scroller needs the size of the view and that of the zoomed sheet, and both can have
  // changed since the last call.
  touches.scroller?.setSizes({ width: view.clientWidth, height: view.clientHeight }, { width, height })
  syncTextCursor(controller)
  showOverlay()
  textInput.move()
  textInput.refresh()
  showState()
}

function showState(): void {
  // Without a selection both parts fall back to empty objects, so the numbers below default to 0
  // and the kind decides which text is shown.
  const { kind, value } = describeSelection(controller) ?? {}
  const { Width = 0, Height = 0, Rotation = 0 } = value ?? {}
  // Rotation is in radians: 0.7854 * 180 / π is shown as 45°.
  const size = `${Width.toFixed(1)} × ${Height.toFixed(1)} mm, ${((Rotation * 180) / Math.PI).toFixed(0)}°`
  element('state').textContent = kind ? `${kind}: ${size}` : 'Nothing is selected'
  // The tool name stays set when a tool ends by itself, so a button counts as pressed only while
  // the controller is busy too.
  for (const id of ['pen', 'eraser']) element(id).ariaPressed = String(tool === id && !controller.isIdle)
}

// Notifications of the page

page.selectionChanged = () => textInput.drawAfterInput(show)

// Fingers and mouse

function pointer(isFinger: boolean) {
  // The distances are shared by all hit tests, so they must be set again before each event, as a
  // finger and the mouse can take turns.
  setHitDistances(1 / pixelsPerMm(), isFinger)
  return currentPointer(isFinger)
}

/**
 * Connects the touch manager to the controller. Points come in as view pixels and leave as
 * millimetres on page 0, the only page here.
 */
class DrawingDelegate extends MobileTouchDelegateBase {
  override pointerDown(_event: Event, point: Point): void {
    const { x, y } = toSheet(point)
    pointerDown(controller, pointer(true), x, y, 0)
  }

  override pointerMove(_event: Event, point: Point): void {
    const { x, y } = toSheet(point)
    pointerMove(controller, pointer(true), x, y, 0)
  }

  override pointerUp(_event: Event, point: Point): void {
    const { x, y } = toSheet(point)
    pointerUp(controller, pointer(true), x, y, 0)
    showState()
  }

  override pointerCancel(): void {
    cancelPress(controller)
  }

  /**
   * Keeps the offset for toSheet and toView as well as moving the element; otherwise later touches
   * would hit the wrong place.
   */
  override scrollByOffset({ x, y }: ScrollerState): void {
    offset = { x, y }
    sheetElement.style.transform = `translate(${x}px,${y}px)`
  }

  override getZoom(): number {
    return zoom
  }

  override setZoom(next: number, from: Point, to: Point): void {
    // Must be computed before the zoom changes, because toSheet uses the current zoom.
    const fixedPoint = toSheet(from)
    zoom = next
    const scale = pixelsPerMm()
    // Puts the sheet point that was under "from" below "to". With 4 pixels per mm, no offset and
    // both points at x 200, the fixed point is at 50 mm; at double zoom the offset becomes 200 -
    // 50 * 8 = -200. The upper limit of 0 prevents a gap at the left or top edge.
    offset = { x: Math.min(0, to.x - fixedPoint.x * scale), y: Math.min(0, to.y - fixedPoint.y * scale) }
    show()
    // Comes after show, which has just given the scroller the new sizes.
    touches.scroller?.setOffset(offset.x, offset.y)
  }

  /**
   * Returns undefined when the controller reports no selection for touch.
   */
  override getSelectionBounds(): SelectionBounds | undefined {
    const { selection } = getTouchAnswers(controller)
    return selection && { start: selection.start, end: selection.end, page: 0 }
  }

  override getSelectionTransform(): Readonly<Matrix2D> | undefined {
    return getTouchAnswers(controller).transform
  }

  override toScreen(point: Point): Point {
    return toView(point)
  }
}

class DrawingTouches extends MobileTouchManagerBase {
  /**
   * Asks the controller whether a drawing takes the finger at the last point. The finger distances
   * are set first, because show may have left those for the mouse.
   */
  override hitDrawingTrack(): FingerTrack | undefined {
    setHitDistances(1 / pixelsPerMm(), true)
    return takesFinger(controller, { ...toSheet(this.lastPoint), page: 0 })
  }
}

const touches = new DrawingTouches({ delegate: new DrawingDelegate(), textInput, checkPointers: true })
touches.attach(view, { scrollBars: true, horizontal: true, shrinkMode: 'scale' })

/**
 * Turns window coordinates into view pixels and then into mm. Touch events are skipped because
 * fingers reach the controller through DrawingDelegate, and would otherwise act twice.
 */
function byMouse(event: PointerEvent, act: typeof pointerDown): void {
  if (event.pointerType === 'touch') return
  const { left, top } = view.getBoundingClientRect()
  const { x, y } = toSheet({ x: event.clientX - left, y: event.clientY - top })
  act(controller, pointer(false), x, y, 0)
}

view.addEventListener('pointerdown', event => {
  if (event.pointerType === 'touch') return
  onPointerDown(event, true)
  byMouse(event, pointerDown)
})
view.addEventListener('pointermove', event => {
  if (event.pointerType === 'touch') return
  onPointerMove(event)
  byMouse(event, pointerMove)
})
view.addEventListener('pointerup', event => {
  if (event.pointerType === 'touch') return
  onPointerUp(event)
  byMouse(event, pointerUp)
  // Runs after the controller has handled the release, so the focus can follow its result.
  textInput.focusAsNeeded()
})

// Commands

let tool = ''

/**
 * Pressing the button of the active tool turns it off, and pressing the other one switches tools.
 */
function toggleTool(id: string, start: () => void): void {
  // Read before endDrawingTool, which can change whether the controller is idle.
  const isOn = tool === id && !controller.isIdle
  endDrawingTool(controller)
  tool = isOn ? '' : id
  if (!isOn) start()
  showState()
}

function drawWithPen(): void {
  const stroke = new zyl_CStroke()
  Object.assign(stroke, { type: c_oZylStrokeType.STROKE_COLOR, color: new zyl_CColor(200, 40, 60), width: 0.8 })
  startPen(controller, stroke)
}

let color = 0
const colors = [new zyl_CColor(250, 200, 80), new zyl_CColor(120, 190, 130), new zyl_CColor(150, 160, 230)]

function changeColor(): void {
  // The counter only grows, and the remainder picks the colour: presses 1, 2 and 3 take entries 0,
  // 1 and 2, and press 4 starts again at 0.
  const solid = Object.assign(new zyl_CFillSolid(), { color: colors[color++ % colors.length] })
  const fill = Object.assign(new zyl_CShapeFill(), { type: c_oZylFill.FILL_TYPE_SOLID, fill: solid })
  applyDrawingProps(controller, Object.assign(new zyl_CShapeProperty(), { fill }))
}

function groupAll(): void {
  // A new array, because the loop below removes these drawings from the page while it walks
  // through them. Drawings of other kinds stay outside the group.
  const drawings = [...page.drawings].filter(({ kind }) => kind === 'shape' || kind === 'chart')
  runSelectionCommand(controller, () => {
    for (const drawing of drawings) page.removeDrawing(drawing)
    const group = buildGroup(drawings)
    if (!group) return
    page.insertDrawing(group)
    // The old selection can still refer to drawings that are now inside the group, so it is
    // dropped before the group is selected.
    clearSelection(controller)
    selectDrawing(controller, group, 0)
  })
}

const commands: Readonly<Record<string, () => void>> = {
  pen: () => toggleTool('pen', drawWithPen),
  eraser: () => toggleTool('eraser', () => startEraser(controller)),
  color: changeColor,
  group: groupAll,
  left: () => nudgeSelection(controller, 'x', -1),
  right: () => nudgeSelection(controller, 'x', 1),
  delete: () => void removeSelection(controller),
  undo: () => page.undo(),
  redo: () => page.redo(),
}
for (const [id, command] of Object.entries(commands)) {
  element(id).addEventListener('click', () => {
    // Text that an input method is still composing is completed first, so that the command acts on
    // finished text.
    textInput.endComposition()
    command()
    show()
  })
}
const gallery = element('new') as HTMLSelectElement
gallery.addEventListener('change', () => {
  if (gallery.value !== '') startDrawing(controller, gallery.value)
  // Back to the empty choice, since choosing the same entry twice in a row would otherwise fire no
  // change event.
  gallery.value = ''
})

const merge = element('merge') as HTMLSelectElement
merge.addEventListener('change', () => {
  // A finger can select only one drawing. In that case, all shapes are merged.
  if (!canMergeShapes(controller)) {
    clearSelection(controller)
    for (const drawing of page.drawings) if (drawing.kind === 'shape') selectDrawing(controller, drawing, 0)
  }
  // The chosen value is read right away, before the reset on the next line. The page is painted
  // only when the merge has finished.
  void mergeShapes(controller, merge.value).then(show)
  merge.value = ''
})

textInput.setTarget(new DrawingInput(controller))
const fonts = new URL('../../assets/editor91/v104/fonts/gg/', location.href).href
setFontSettings({ registryFile: `${fonts}AllFonts.js`, folder: `${fonts}fonts/`, refreshView: layOutWithNewFonts })
textInput.moveInto('view')
imageLoader.request(samplePicture, show)
page.fill(sampleDrawings(page.colorContext))
loadFontsForText('', layOutWithNewFonts)

/**
 * Reports each paragraph as changed, so that layout made with earlier fonts isn't kept, then lays
 * out the page and paints it. Drawings without text are passed over.
 */
function layOutWithNewFonts(): void {
  for (const drawing of page.drawings) {
    const text = textOf(drawing)
    for (const paragraph of text?.content ?? []) text?.onElementChanged(paragraph)
  }
  page.recalculate()
  show()
}
// The first drawing must stay below the declarations of touches and tool, because show reads both.
show()
// The scale depends on the width of the view, so each resize needs a complete drawing. The
// observer also reports once when it starts.
new ResizeObserver(show).observe(view)
