import type { Point } from '../graphics/matrix-2d'
import { onPointerMove, onPointerUp, PointerButton } from './pointer-state'

/** Handlers for the mouse and pens over an element. Points are in layout pixels from its upper left corner. */
export interface MouseHandlers {
  /** Called when the left button is pressed. Has to call `onPointerDown`. */
  down(event: PointerEvent, point: Point): void
  move(event: PointerEvent, point: Point): void
  up(event: PointerEvent, point: Point): void
  /** Called when the browser ends a press, also after each release. */
  end(): void
  /** Called when a mouse, a finger or a key asks for the context menu. */
  menu(event: MouseEvent, point: Point): void
  /** Called for the wheel, except with Ctrl. */
  wheel(event: WheelEvent, point: Point): void
}

/** Calls the handlers for the mouse, pens and the wheel over an element. Fingers are left to the touch managers. */
export function listenForMouse(element: HTMLElement, handlers: MouseHandlers): void {
  const pointOf = ({ clientX, clientY }: MouseEvent): Point => {
    const { left, top } = element.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }
  const listen = (name: 'pointerdown' | 'pointermove' | 'pointerup', handle: (event: PointerEvent) => void): void =>
    element.addEventListener(name, event => event.pointerType !== 'touch' && handle(event))
  listen('pointerdown', event => {
    // With any button, the web view would move the focus away from the text input, which copies the selection.
    event.preventDefault()
    if (event.button === PointerButton.Left) handlers.down(event, pointOf(event))
  })
  listen('pointermove', event => {
    onPointerMove(event)
    handlers.move(event, pointOf(event))
  })
  listen('pointerup', event => {
    onPointerUp(event)
    handlers.up(event, pointOf(event))
  })
  for (const name of ['pointercancel', 'lostpointercapture'] as const) {
    element.addEventListener(name, event => event.pointerType !== 'touch' && handlers.end())
  }
  element.addEventListener('contextmenu', event => handlers.menu(event, pointOf(event)))
  const turnWheel = (event: WheelEvent): void => {
    // With Ctrl, the browser would zoom the whole web page.
    event.preventDefault()
    if (!event.ctrlKey && !event.metaKey) handlers.wheel(event, pointOf(event))
  }
  element.addEventListener('wheel', turnWheel, { passive: false })
}
