/** Handles presses on a slicer. A long press or the right mouse button selects it as a drawing instead. */
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import {
  DrawingPointerState,
  EventMode,
  type DrawingPointer,
  type PointerAnswer,
  type PressPlace,
} from '../../../common/drawing/control/gestures/pointer-state'
import { leaveDrawings } from '../../../common/drawing/control/selection/selection'
import { hitDistances } from '../../../common/drawing/geometry/hit-distances'
import type { Point } from '../../../common/graphics/matrix-2d'
import { selectRange, withSelection } from './slicer-buttons'
import { HeaderIcon } from './slicer-header'
import {
  buttonAt,
  buttonBox,
  headerHeight,
  iconBox,
  isInBox,
  rowsAtOnce,
  rowStep,
  scrollBarOf,
  type ScrollBar,
  type SlicerLayout,
} from './slicer-layout'
import { type BarPart, barPartAt } from './slicer-scroll-bar'
import type { ShownSlicer, SlicerShape } from './slicer-shape'

/** Largest distance, in mm, at which a press beside the scroll bar still hits the bar instead of the list. */
const mostReach = 3

/**
 * What a press can hit. The header beside its icons and the gaps between buttons carry no data,
 * because pressing them changes nothing in the slicer.
 */
type Target =
  | { readonly kind: 'icon'; readonly icon: HeaderIcon }
  | { readonly kind: 'bar'; readonly bar: ScrollBar }
  | { readonly kind: 'button'; readonly index: number }
  | { readonly kind: 'header' | 'gap' }

/**
 * Expects a point in the slicer's own coordinates. The order of the tests decides where areas
 * meet: header first, then scroll bar, then list.
 */
function targetAt(shape: SlicerShape, layout: SlicerLayout, point: Point): Target {
  if (layout.hasHeader && point.y <= headerHeight) {
    const icon = Object.values(HeaderIcon).find(each => isInBox(iconBox(shape.extX, each), point))
    return icon === undefined ? { kind: 'header' } : { kind: 'icon', icon }
  }
  const bar = scrollBarOf(layout, shape.scroll)
  if (bar) {
    const { x, y, width } = bar.up
    // The box runs from the top of the upper arrow to the bottom of the lower one, so the track
    // between them counts as part of the bar.
    const height = bar.down.y + bar.down.height - y
    if (isInBox({ x, y, width, height }, point, Math.min(mostReach, hitDistances.outline))) return { kind: 'bar', bar }
  }
  // The button box is checked as well because an index alone doesn't prove a hit: the point can
  // lie between two buttons or in an empty place after the last one.
  const index = isInBox(layout.list, point) ? buttonAt(layout, point, shape.scroll) : -1
  const isOnButton = index >= 0 && index < layout.count && isInBox(buttonBox(layout, index, shape.scroll), point)
  return isOnButton ? { kind: 'button', index } : { kind: 'gap' }
}

function toOwn({ invertTransform }: SlicerShape, x: number, y: number): Point {
  // Without a transform, the point lies outside the panel, so `pressSlicer` turns the press down.
  return invertTransform ? { x: invertTransform.mapX(x, y), y: invertTransform.mapY(x, y) } : { x: -1, y: -1 }
}

/** The part of a slicer under the pointer. Only one of the fields is set. */
export interface HoveredPart {
  readonly button?: number
  readonly icon?: HeaderIcon
  readonly bar?: BarPart | undefined
}

/** Returns the part of the slicer at a point of the page, or undefined if there is none that can be used. */
export function partUnder(shape: SlicerShape, { x, y }: Point): HoveredPart | undefined {
  const { shown } = shape
  if (!shown || shown.isDisabled) return undefined
  const point = toOwn(shape, x, y)
  const target = targetAt(shape, shape.layoutOf(shown), point)
  switch (target.kind) {
    case 'button':
      return { button: target.index }
    case 'icon':
      return { icon: target.icon }
    case 'bar':
      // On the track beside the thumb, this is an object whose `bar` is undefined, not undefined
      // itself.
      return { bar: barPartAt(target.bar, point) }
    default:
      return undefined
  }
}

/**
 * Returns undefined where the slicer doesn't use the press. In cursor mode it only describes the
 * target and must not change anything; otherwise the new `SlicerPress` receives the moves and the
 * release.
 */
export function pressSlicer(
  controller: GraphicObjectsController,
  shape: SlicerShape,
  place: PressPlace,
): PointerAnswer | undefined {
  const { pointer, x, y } = place
  const { shown, extX: width, extY: height } = shape
  const point = toOwn(shape, x, y)
  // A slicer that is already selected keeps acting as a drawing, so its buttons don't react.
  const isSelecting = shape.selected || pointer.isResting || pointer.button === 'right'
  if (!shown || isSelecting || !isInBox({ x: 0, y: 0, width, height }, point)) return undefined
  const layout = shape.layoutOf(shown)
  const target = targetAt(shape, layout, point)
  if (target.kind === 'header' && pointer.ctrl) return undefined
  if (controller.eventMode === EventMode.Cursor) {
    const isUsed = target.kind === 'button' || target.kind === 'bar'
    const cursor = target.kind === 'header' || target.kind === 'gap' ? 'default' : 'pointer'
    // An icon shows the hand cursor but, unlike buttons and the bar, doesn't take the finger.
    return { objectId: shape.id, cursor, takesFinger: isUsed }
  }
  leaveDrawings(controller)
  controller.setPointerState(
    new SlicerPress(controller, { shape, shown, layout, target, point, isMulti: pointer.ctrl }),
  )
  return true
}

/**
 * What was found when the press began. Moves and the release keep using this layout and target,
 * while the scroll position is read from the shape each time.
 */
interface Press {
  readonly shape: SlicerShape
  readonly shown: ShownSlicer
  readonly layout: SlicerLayout
  readonly target: Target
  readonly point: Point
  readonly isMulti: boolean
}

class SlicerPress extends DrawingPointerState {
  private readonly press: Press
  /**
   * Scroll position before the press changed it. Thumb drags are measured from here, not from the
   * previous move.
   */
  private readonly startScroll: number

  constructor(controller: GraphicObjectsController, press: Press) {
    super(controller)
    this.press = press
    this.startScroll = press.shape.scroll
    const { target, point } = press
    // Buttons and the bar react at once, whereas an icon waits for the release.
    if (target.kind === 'button') this.selectTo(point)
    else if (target.kind === 'bar') this.pressBar(target.bar, point)
  }

  /**
   * Selects from the pressed button to the one at the point. This only changes what the shape
   * shows; the filter is applied in `pointerUp`.
   */
  private selectTo(point: Point): void {
    const { shape, shown, layout, target, isMulti } = this.press
    if (target.kind !== 'button' || !this.mayFilter) return
    // Dragging past either end stops at the first or last button: with 5 buttons, an index of 7
    // becomes 4 and -1 becomes 0.
    const end = Math.max(0, Math.min(buttonAt(layout, point, shape.scroll), layout.count - 1))
    shape.selection = selectRange(shown.values, target.index, end, isMulti || shape.isMultiSelect)
    shape.pressedButton = end
    shape.redraw()
  }

  /** Whether the user can filter. In read-only mode, a slicer can only be scrolled. */
  private get mayFilter(): boolean {
    const { isDisabled, isReading } = this.press.shown
    return !isDisabled && !isReading && this.controller.owner.canEdit
  }

  private pressBar(bar: ScrollBar, point: Point): void {
    const { shape, layout } = this.press
    const part = barPartAt(bar, point)
    shape.pressedBarPart = part
    const rows = { up: -1, down: 1, thumb: 0 }
    // Arrows move by one row and the thumb by none. The track moves by `rowsAtOnce` rows, towards
    // the pressed side of the thumb.
    const count = part ? rows[part] : (point.y < bar.thumb.y ? -1 : 1) * rowsAtOnce
    shape.scrollTo(layout, shape.scroll + count * rowStep(layout))
  }

  override pointerMove(pointer: DrawingPointer, x: number, y: number): void {
    const { shape, layout, target, point: start } = this.press
    // A move without a pressed button means that the release went unnoticed, so the press ends
    // here.
    if (!pointer.isPressed) return this.pointerUp(pointer, x, y)
    const point = toOwn(shape, x, y)
    if (target.kind === 'button') this.selectTo(point)
    else if (target.kind === 'bar' && shape.pressedBarPart === 'thumb' && target.bar.play > 0) {
      // Scales the pointer's way to the hidden content: with a play of 40 and a hidden height of
      // 100, moving by 10 scrolls by 25. The check above prevents a division by zero.
      const moved = ((point.y - start.y) / target.bar.play) * layout.hiddenHeight
      shape.scrollTo(layout, this.startScroll + moved)
    }
  }

  override pointerUp(_pointer: DrawingPointer, x: number, y: number): void {
    const { shape, shown, target } = this.press
    // Must be read before `cancel`, which clears it. It is undefined unless a button was pressed
    // and filtering is allowed.
    const { selection } = shape
    this.cancel()
    this.controller.setPointerState()
    // Releasing outside the pressed icon does nothing, so users can still change their mind.
    if (target.kind === 'icon' && isInBox(iconBox(shape.extX, target.icon), toOwn(shape, x, y)))
      this.useIcon(target.icon)
    const values = selection && withSelection(shown.values, selection)
    if (values) this.apply(values)
  }

  private useIcon(icon: HeaderIcon): void {
    const { shape, shown } = this.press
    if (!this.mayFilter) return
    // Switching this mode filters nothing by itself; it affects how later presses on buttons
    // select. The other icon makes all values visible, if the slicer is filtered.
    if (icon === HeaderIcon.multiSelect) {
      shape.isMultiSelect = !shape.isMultiSelect
      shape.redraw()
    } else if (shown.isFiltered) this.apply(shown.values.map(value => ({ ...value, visible: true })))
  }

  private apply(values: ShownSlicer['values']): void {
    const { workbook, slicer } = this.press.shown
    workbook.eventBus.trigger('applySlicerValues', slicer, values)
  }

  /**
   * Drops the selection shown so far without applying it. Scrolling is kept.
   */
  override cancel(): void {
    const { shape } = this.press
    shape.selection = undefined
    shape.pressedButton = undefined
    shape.pressedBarPart = undefined
    shape.redraw()
  }
}
