/**
 * Returns a picture of the visible part of the pages or the slide, as a data URL. Runs in the browser, on the element
 * that shows them.
 */
export function pictureOfPages(viewer: Element): string {
  const view = viewer.getBoundingClientRect()
  const size = { width: view.width * devicePixelRatio, height: view.height * devicePixelRatio }
  const picture = Object.assign(document.createElement('canvas'), size)
  const context = picture.getContext('2d')!
  context.scale(devicePixelRatio, devicePixelRatio)
  context.fillStyle = '#fff'
  for (const sheet of viewer.children) {
    const { x, y, width, height } = sheet.getBoundingClientRect()
    context.save()
    context.beginPath()
    context.rect(x - view.x, y - view.y, width, height)
    context.clip()
    context.fill()
    for (const piece of sheet.querySelectorAll('canvas')) {
      const box = piece.getBoundingClientRect()
      context.drawImage(piece, box.x - view.x, box.y - view.y, box.width, box.height)
    }
    context.restore()
  }
  return picture.toDataURL()
}
