import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { PageControl } from '../../common/page/page-control'

/** Thickness of a splitter, in mm. */
export const splitterThickness = 1
/**
 * Distance beside a splitter at which a press still hits it, in mm. Below it, the finger's is as short as the mouse's,
 * because text can begin there.
 */
const reach = { mouse: 2, finger: 5 } as const
/** Smallest size of an open panel, in mm. */
const leastPanel = 10
/** Size below which a dragged panel closes, in mm. */
const closingSize = 5
/** Smallest movement of a splitter that has an effect, in mm. */
const leastMovement = 1

/**
 * Returns the new size of a panel that is dragged to `requestedSize`, or undefined if that changes nothing. Sizes are
 * in mm.
 */
export function draggedSize(before: number, requestedSize: number, most: number): number | undefined {
  if (!Number.isFinite(requestedSize)) return undefined
  const size =
    requestedSize < closingSize ? 0 : Math.min(Math.max(requestedSize, leastPanel), Math.max(most, leastPanel))
  return Math.abs(size - before) <= leastMovement ? undefined : size
}

interface SplitterUse {
  /** Whether the splitter lies between panels that are one above the other. */
  readonly isHorizontal: () => boolean
  /**
   * Called while the splitter is dragged, with the pointer's position in mm from the upper left corner of the parent
   * element.
   */
  moved(x: number, y: number): void
}

/** Line between two panels that can be dragged. */
export class Splitter {
  readonly control: PageControl
  private pointer: number | undefined = undefined

  constructor(parent: HTMLElement, id: string, { isHorizontal, moved }: SplitterUse) {
    const element = parent.ownerDocument.createElement('div')
    element.id = id
    element.style.cssText = 'position:absolute;z-index:1'
    const handle = parent.ownerDocument.createElement('div')
    const [around, below] = [platform.screen.isTouch ? reach.finger : reach.mouse, reach.mouse].map(
      distance => `${-Math.round(distance / millimetresPerPixel)}px`,
    )
    handle.style.cssText = `position:absolute;inset:${around} ${around} ${below};touch-action:none`
    element.append(handle)
    parent.append(element)
    this.control = new PageControl(element)
    const follow = ({ clientX, clientY }: PointerEvent): void => {
      const { left, top } = parent.getBoundingClientRect()
      moved((clientX - left) * millimetresPerPixel, (clientY - top) * millimetresPerPixel)
    }
    handle.addEventListener('pointerenter', () => {
      handle.style.cursor = isHorizontal() ? 'ns-resize' : 'ew-resize'
    })
    handle.addEventListener('pointerdown', event => {
      event.preventDefault()
      event.stopPropagation()
      this.pointer = event.pointerId
      handle.setPointerCapture(event.pointerId)
    })
    handle.addEventListener('pointermove', event => {
      if (event.pointerId === this.pointer) follow(event)
    })
    // The drag also ends here if the release of the pointer was lost.
    handle.addEventListener('lostpointercapture', () => (this.pointer = undefined))
    // Web views send mouse events after a tap, which would take the focus from the text input.
    handle.addEventListener('mousedown', event => event.preventDefault())
  }
}
