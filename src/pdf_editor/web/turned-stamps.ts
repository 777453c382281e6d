import type { AnnotationEditorLayer } from 'pdfjs-dist'
import type { AnnotationEditor } from 'pdfjs-dist/types/src/display/editor/editor'

/** A stamp from the file, as the library passes it to the editor that will change it. */
interface StampElement {
  data: { rotation: number; rect: number[] }
  canvas?: HTMLCanvasElement
}

type StampEditor = AnnotationEditor & { setCanvas?: (elementId: string, canvas: HTMLCanvasElement) => void }

/**
 * Corrects how the library edits existing stamps on rotated pages. It would exchange their width and height, and use
 * their picture in the orientation of the unrotated page.
 */
export function mendTurnedStamps(layerClass: typeof AnnotationEditorLayer): void {
  const { deserialize } = layerClass.prototype
  layerClass.prototype.deserialize = async function (source: object): Promise<AnnotationEditor | null> {
    const element = source as Partial<StampElement>
    const rotation = element.data?.rotation ?? 0
    if (element.canvas) element.canvas = turn(element.canvas, rotation)
    const editor: StampEditor | null = await deserialize.call(this, source)
    const { setCanvas } = editor ?? {}
    if (!editor || !element.data || !setCanvas) return editor
    // The library sets the picture later if the page is drawn later.
    editor.setCanvas = (elementId, canvas) => setCanvas.call(editor, elementId, turn(canvas, rotation))
    if (rotation % 180 !== 0) {
      const [left = 0, bottom = 0, right = 0, top = 0] = element.data.rect
      const [pageWidth = 1, pageHeight = 1] = editor.pageDimensions
      Object.assign(editor, { width: (top - bottom) / pageWidth, height: (right - left) / pageHeight })
    }
    return editor
  }
}

function turn(canvas: HTMLCanvasElement, degrees: number): HTMLCanvasElement {
  if (degrees === 0) return canvas
  const turned = document.createElement('canvas')
  const isLying = degrees % 180 !== 0
  turned.width = isLying ? canvas.height : canvas.width
  turned.height = isLying ? canvas.width : canvas.height
  const context = turned.getContext('2d')!
  context.translate(turned.width / 2, turned.height / 2)
  context.rotate((degrees * Math.PI) / 180)
  context.drawImage(canvas, -canvas.width / 2, -canvas.height / 2)
  canvas.remove()
  return turned
}
