/** DOM events for the three phases of a press with a mouse, a pen or a finger. */
const pointerEvents = { down: 'pointerdown', move: 'pointermove', up: 'pointerup' } as const
type PointerPhase = keyof typeof pointerEvents

type PointerHandler = (event: PointerEvent) => void

function addPointerListener(element: HTMLElement, phase: PointerPhase, handler: PointerHandler): void {
  element.addEventListener(pointerEvents[phase], handler)
}

export function attachPointerHandlers(
  element: HTMLElement,
  down: PointerHandler,
  move: PointerHandler,
  up: PointerHandler,
): void {
  addPointerListener(element, 'down', down)
  addPointerListener(element, 'move', move)
  addPointerListener(element, 'up', up)
}

/** Returns the position of an event on a canvas, in canvas pixels. */
export function canvasPosition(event: MouseEvent, canvas: HTMLCanvasElement): { x: number; y: number } {
  const { left, top, width, height } = canvas.getBoundingClientRect()
  return {
    x: ((event.clientX - left) * canvas.width) / (width || 1),
    y: ((event.clientY - top) * canvas.height) / (height || 1),
  }
}
