export const EDITING_AREA_ID = 'editor_sdk'

/** Returns the element in which the engine shows the document, or null until the main page exists. */
export function editingArea(): HTMLElement | null {
  return document.getElementById(EDITING_AREA_ID)
}

interface TargetPlace {
  readonly x: number
  readonly y: number
  readonly height?: number
}

/** Places an invisible element in the editing area, so that a list or menu can point at it. */
export function placeAreaTarget(id: string, { x, y, height = 0 }: TargetPlace): void {
  const area = editingArea()
  if (!area) return
  let target = document.getElementById(id)
  if (!target) {
    target = document.createElement('div')
    target.id = id
    target.style.position = 'absolute'
    area.append(target)
  }
  target.style.left = `${x}px`
  target.style.top = `${y}px`
  target.style.height = `${height}px`
}
