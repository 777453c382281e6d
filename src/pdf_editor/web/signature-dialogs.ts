import SignaturePad from 'signature_pad'
import { elementById, onTap } from './page-elements'
import { textOf } from './page-texts'
import { addStamp, readStamps, removeStamp } from './stamp-store'

/**
 * Connects the list of signatures on this device and the pad for drawing a new one. `insert` is called with the chosen
 * signature, as the data address of a PNG picture.
 */
export function connectSignatureDialogs(insert: (picture: string) => void): void {
  const list = elementById('stampListViewerDialog', HTMLDialogElement)
  const tiles = elementById('stampList', HTMLDivElement)
  const newTile = elementById('addSignature', HTMLButtonElement)
  const padDialog = elementById('signViewerDialog', HTMLDialogElement)
  const canvas = elementById('signatureCanvas', HTMLCanvasElement)
  const insertButton = elementById('insertSignature', HTMLButtonElement)
  let pad: SignaturePad | undefined

  function showTiles(): void {
    tiles.replaceChildren(newTile, ...readStamps().map(createTile))
  }

  function createTile(picture: string): HTMLElement {
    const tile = document.createElement('div')
    tile.className = 'tile'
    const use = document.createElement('button')
    const image = new Image()
    image.src = picture
    image.alt = textOf('insertSignature')
    use.append(image)
    use.addEventListener('click', () => {
      list.close()
      insert(picture)
    })
    const remove = document.createElement('button')
    remove.className = 'remove'
    remove.ariaLabel = textOf('removeSignature')
    remove.append(elementById('closeStampList', HTMLButtonElement).firstElementChild!.cloneNode(true))
    remove.addEventListener('click', () => {
      removeStamp(picture)
      showTiles()
    })
    tile.append(use, remove)
    return tile
  }

  function createPad(): SignaturePad {
    const newPad = new SignaturePad(canvas, { minWidth: 1, maxWidth: 3.5, penColor: '#10151c' })
    newPad.addEventListener('endStroke', () => (insertButton.disabled = false))
    return newPad
  }

  function clearPad(): void {
    pad?.clear()
    insertButton.disabled = true
  }

  /**
   * Fits the canvas to its place in the open dialog, and draws the signature again. A signature that is too large for
   * the new place becomes smaller.
   */
  function fitPad(): void {
    if (!pad || !padDialog.open) return
    const { clientWidth: width, clientHeight: height } = canvas
    canvas.width = width * devicePixelRatio
    canvas.height = height * devicePixelRatio
    canvas.getContext('2d')?.scale(devicePixelRatio, devicePixelRatio)
    const strokes = pad.toData()
    const points = strokes.flatMap(stroke => stroke.points)
    const scale = Math.min(
      width / Math.max(width, ...points.map(({ x }) => x)),
      height / Math.max(height, ...points.map(({ y }) => y)),
    )
    const scaled = strokes.map(stroke => ({
      ...stroke,
      points: stroke.points.map(point => ({ ...point, x: point.x * scale, y: point.y * scale })),
    }))
    pad.fromData(scaled)
  }

  onTap('addSign', () => {
    showTiles()
    list.showModal()
  })
  onTap('closeStampList', () => list.close())
  newTile.addEventListener('click', () => {
    list.close()
    padDialog.showModal()
    pad ??= createPad()
    clearPad()
    fitPad()
  })
  // The size of the canvas changes when the phone is turned.
  new ResizeObserver(fitPad).observe(canvas)
  onTap('clearSignature', clearPad)
  onTap('cancelSignature', () => padDialog.close())
  insertButton.addEventListener('click', () => {
    const picture = cutToInk(canvas)?.toDataURL()
    padDialog.close()
    if (picture === undefined) return
    addStamp(picture)
    insert(picture)
  })
}

/**
 * Returns the drawing on a transparent canvas without the empty space around it. Returns undefined if nothing is drawn.
 */
function cutToInk(canvas: HTMLCanvasElement): HTMLCanvasElement | undefined {
  const { width, height } = canvas
  const pixels = canvas.getContext('2d')!.getImageData(0, 0, width, height).data
  let [left, top, right, bottom] = [width, height, 0, 0]
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (pixels[(y * width + x) * 4 + 3] === 0) continue
      left = Math.min(left, x)
      right = Math.max(right, x + 1)
      top = Math.min(top, y)
      bottom = y + 1
    }
  }
  if (right === 0) return undefined
  const cut = document.createElement('canvas')
  cut.width = right - left
  cut.height = bottom - top
  cut.getContext('2d')!.drawImage(canvas, -left, -top)
  return cut
}
