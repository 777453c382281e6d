import { millimetresPerPixel } from '../../common/base/constants/units'
import { platform } from '../../common/base/platform'
import { PageControl } from '../../common/page/page-control'

// In mm

export const splitterThickness = 1
/** Beside it, where a press still takes it. */
const reach = { mouse: 2, finger: 5 } as const
const leastPanel = 10
/** A panel that is dragged below this closes. */
const closingSize = 5
/** A splitter that moved by less was not meant to. */
const leastWay = 1

/** The size that a panel gets when it is dragged to one; undefined when that changes nothing. */
export function draggedSize(before: number, wanted: number, most: number): number | undefined {
  if (!Number.isFinite(wanted)) return undefined
  const size = wanted < closingSize ? 0 : Math.min(Math.max(wanted, leastPanel), Math.max(most, leastPanel))
  return Math.abs(size - before) <= leastWay ? undefined : size
}

interface SplitterUse {
  /** Between panels one above the other. */
  readonly isHorizontal: () => boolean
  /** The pointer is there now, in mm from the upper left corner of the page. */
  moved(x: number, y: number): void
}

/** The line between two panels, which is dragged. */
export class Splitter {
  readonly control: PageControl
  private pointer: number | undefined = undefined

  constructor(parent: HTMLElement, id: string, { isHorizontal, moved }: SplitterUse) {
    const element = parent.ownerDocument.createElement('div')
    element.id = id
    element.style.cssText = 'position:absolute;z-index:1'
    const handle = parent.ownerDocument.createElement('div')
    const around = (platform.screen.isTouch ? reach.finger : reach.mouse) / millimetresPerPixel
    handle.style.cssText = `position:absolute;inset:${-Math.round(around)}px;touch-action:none`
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
    // A lost release ends the drag where it is.
    handle.addEventListener('lostpointercapture', () => (this.pointer = undefined))
    // What web views send after a tap, for pages that know no touches, would take the focus from the text input.
    handle.addEventListener('mousedown', event => event.preventDefault())
  }
}
