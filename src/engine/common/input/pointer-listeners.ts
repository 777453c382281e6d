/** The events of the three phases of a press, from mouse, pen and finger alike. */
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

/** Where an event lies on a canvas, in the canvas's own pixels. */
export function canvasPosition(event: MouseEvent, canvas: HTMLCanvasElement): { x: number; y: number } {
  const { left, top, width, height } = canvas.getBoundingClientRect()
  return {
    x: ((event.clientX - left) * canvas.width) / (width || 1),
    y: ((event.clientY - top) * canvas.height) / (height || 1),
  }
}
