/** The pages of a text document as they are seen, as a data address. Runs in the browser, on the element that shows them. */
export function pictureOfPages(viewer: Element): string {
  const view = viewer.getBoundingClientRect()
  const size = { width: view.width * devicePixelRatio, height: view.height * devicePixelRatio }
  const picture = Object.assign(document.createElement('canvas'), size)
  const context = picture.getContext('2d')!
  context.scale(devicePixelRatio, devicePixelRatio)
  for (const piece of viewer.querySelectorAll('canvas')) {
    const { x, y, width, height } = piece.getBoundingClientRect()
    context.drawImage(piece, x - view.x, y - view.y, width, height)
  }
  return picture.toDataURL()
}
