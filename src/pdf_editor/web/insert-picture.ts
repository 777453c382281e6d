import type { AnnotationEditor } from 'pdfjs-dist/types/src/display/editor/editor'
import { AnnotationMode } from './annotation-modes'
import type { ViewerApp } from './viewer-app'

/** Largest width and height of a picture, in pixels. Larger ones would only increase the size of the file. */
const MAX_SIDE = 2000

interface PlaceOptions {
  /**
   * Width of the picture as a fraction of the page's width on the screen. If undefined, the picture keeps its own size,
   * or gets smaller to fit on the page.
   */
  shareOfWidth?: number
}

/** Inserts a picture into the current page. The promise is rejected if the picture can't be decoded. */
export async function insertPicture(app: ViewerApp, source: Blob, { shareOfWidth }: PlaceOptions = {}): Promise<void> {
  const { annotations, viewer } = app
  if (!annotations) return
  const picture = await decodePicture(source)
  const pageIndex = viewer.currentPageNumber - 1
  viewer.annotationEditorMode = { mode: AnnotationMode.stamp }
  await annotations.waitForEditorsRendered(pageIndex + 1)
  // The library identifies pictures by their name and date.
  const bitmapFile = new File([await toBlob(picture, source.type)], crypto.randomUUID(), { type: source.type })
  await annotations.getLayer(pageIndex).pasteEditor({ mode: AnnotationMode.stamp }, { bitmapFile })
  // The library starts to read the picture only now. After that, it uses the position and size that are set here.
  const editor = [...annotations.getEditors(pageIndex)].at(-1) as AnnotationEditor
  const [pageWidth = 1, pageHeight = 1] = editor.pageDimensions
  const [pageLeft = 0, pageBottom = 0] = editor.pageTranslation
  const [x, y] = visibleCentre(app, pageIndex)
  Object.assign(editor, { x: (x - pageLeft) / pageWidth, y: 1 - (y - pageBottom) / pageHeight })
  if (shareOfWidth === undefined) return
  const width = (editor.rotation % 180 === 0 ? pageWidth : pageHeight) * shareOfWidth
  const height = (width * picture.height) / picture.width
  Object.assign(editor, { width: width / pageWidth, height: height / pageHeight })
}

/**
 * Returns the centre of the visible part of a page, in the coordinates of the page. On rotated pages, the library
 * itself would use a mirrored point.
 */
function visibleCentre({ viewer }: ViewerApp, pageIndex: number): [x: number, y: number] {
  const view = viewer.getPageView(pageIndex)
  const page: DOMRect = view.div.getBoundingClientRect()
  const window = viewer.container.getBoundingClientRect()
  const x = (Math.max(page.left, window.left) + Math.min(page.right, window.right)) / 2
  const y = (Math.max(page.top, window.top) + Math.min(page.bottom, window.bottom)) / 2
  return view.getPagePoint(x - page.left, y - page.top)
}

async function decodePicture(source: Blob): Promise<HTMLCanvasElement> {
  const image = new Image()
  image.src = URL.createObjectURL(source)
  try {
    await image.decode()
  } finally {
    URL.revokeObjectURL(image.src)
  }
  const scale = Math.min(1, MAX_SIDE / Math.max(image.naturalWidth, image.naturalHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.naturalWidth * scale)
  canvas.height = Math.round(image.naturalHeight * scale)
  canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas
}

/**
 * Returns the picture as a file. Photos stay JPEG files. All others become PNG files, because they may be transparent.
 */
function toBlob(canvas: HTMLCanvasElement, type: string): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      blob => (blob ? resolve(blob) : reject(new Error('The picture is empty'))),
      type === 'image/jpeg' ? type : 'image/png',
    )
  })
}
