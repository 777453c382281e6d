import { c_oZylError, type ErrorId } from '../base/constants/error-ids'
import { platform } from '../base/platform'
import type { CBullet } from '../drawing/format/bullets'
import type { EventRegistry } from '../editor/event-registry'
import { imageLoader } from '../images/image-loader'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** Raised when the user has chosen a picture for a bullet. `bullet` is a copy with this picture. */
    zyl_onBulletImageLoaded: [bullet: CBullet]
  }
}

/** Lets the user choose files and uploads them for the document. Methods that fail return the error. */
export interface PictureUpload {
  /** Lets the user choose files. Returns none if the user cancels. */
  chooseFiles(): Promise<readonly File[] | ErrorId>
  /** Uploads files and returns their new addresses. */
  uploadFiles(files: readonly File[]): Promise<readonly string[] | ErrorId>
  /** Blocks the interface until `endAction` is called. */
  startAction(): void
  endAction(): void
}

/**
 * Draws the picture of a bullet on a white square, centred in `element`. `margin` is the fraction of the square that
 * stays free on each side. The square is empty while the picture isn't loaded.
 */
export function drawPictureBulletPreview(bullet: Readonly<CBullet>, element: HTMLElement, margin = 0): void {
  const { pictureId } = bullet
  if (pictureId === undefined) return
  const { clientWidth, clientHeight } = element
  const size = Math.round(Math.min(clientWidth, clientHeight) * platform.screen.pixelRatio)
  const canvas = element.querySelector('canvas') ?? element.appendChild(platform.createCanvas(size, size))
  canvas.width = canvas.height = size
  Object.assign(canvas.style, {
    padding: '0',
    margin: '0',
    userSelect: 'none',
    width: `${clientWidth}px`,
    height: `${clientHeight}px`,
    objectFit: 'contain',
  })

  const context = canvas.getContext('2d')
  if (context === null) return
  context.fillStyle = 'white'
  context.fillRect(0, 0, size, size)
  const image = imageLoader.findImage(pictureId)
  if (image === undefined) return
  const scale = (size - 2 * size * margin) / Math.max(image.width, image.height)
  const width = image.width * scale
  const height = image.height * scale
  context.drawImage(image, (size - width) / 2, (size - height) / 2, width, height)
}

/**
 * Lets the user choose a picture for a bullet. Ends with "zyl_onBulletImageLoaded" and a changed copy of the bullet, or
 * with an error. Nothing happens if the user cancels.
 */
export async function showBulletPictureDialog(
  bullet: Readonly<CBullet>,
  events: EventRegistry,
  upload: PictureUpload,
): Promise<void> {
  const report = (error: ErrorId): void => events.raise('zyl_onError', error, c_oZylError.Level.Ordinary)
  const files = await upload.chooseFiles()
  if (typeof files === 'number') return report(files)
  if (files.length === 0) return
  upload.startAction()
  try {
    const addresses = await upload.uploadFiles(files)
    if (typeof addresses === 'number') return report(addresses)
    await new Promise<void>(resolve => imageLoader.load(addresses, resolve))
    const [first] = addresses
    if (first === undefined) return
    const changed = bullet.copy()
    changed.pictureId = first
    events.raise('zyl_onBulletImageLoaded', changed)
  } finally {
    upload.endAction()
  }
}
