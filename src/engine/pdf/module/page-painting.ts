import type { WrappedPdfiumModule } from '@embedpdf/pdfium'
import { platform } from '../../common/base/platform'
import type { OpenedModule } from './changed-file'
import { ModuleBitmap } from './module-bitmap'
import type { PagePiece, Pixels } from './rendering-module'

/** The WebAssembly module's number for the state of a painting that isn't complete yet. */
const unfinished = 1

const pauses = new WeakMap<WrappedPdfiumModule, DrawingPause>()

/** Makes the WebAssembly module pause while it draws a page. */
class DrawingPause {
  /** Address of the record that the WebAssembly module gets. */
  readonly at: number
  /** Time at which the WebAssembly module pauses, as in `platform.elapsed`. */
  end = 0

  private constructor({ pdfium }: WrappedPdfiumModule) {
    const isOver = pdfium.addFunction(() => (platform.elapsed() >= this.end ? 1 : 0), 'ii')
    const record = [1, isOver, 0]
    this.at = pdfium.wasmExports.malloc(4 * record.length)
    record.forEach((entry, index) => pdfium.setValue(this.at + 4 * index, entry, 'i32'))
  }

  static of(module: WrappedPdfiumModule): DrawingPause {
    const pause = pauses.get(module) ?? new DrawingPause(module)
    pauses.set(module, pause)
    return pause
  }
}

interface PaintedPage {
  /** The WebAssembly module's number for the page. No other picture may be drawn with it meanwhile. */
  readonly handle: number
  /** Width of the page in points. */
  readonly width: number
  /** Height of the page in points. */
  readonly height: number
  /** Drawing flags of the WebAssembly module. */
  readonly flags: number
  /** Calls a function that uses the WebAssembly module. Returns undefined if the module crashes. */
  guard<Result>(ask: () => Result): Result | undefined
  /** Draws what the WebAssembly module leaves out. */
  finish(bitmap: number): void
  /** Called when the painting no longer uses the page. */
  release(painting: PagePainting): void
}

/** A picture of a page that is drawn with pauses, because some pages take many seconds. */
export class PagePainting {
  private readonly opened: OpenedModule
  private readonly page: PaintedPage
  private readonly piece: PagePiece
  /** Undefined if the painting is closed, or if nothing can be drawn. */
  private bitmap: ModuleBitmap | undefined
  private isStarted = false

  constructor(opened: OpenedModule, page: PaintedPage, piece: PagePiece) {
    const { width, height, background } = piece
    this.opened = opened
    this.page = page
    this.piece = piece
    this.bitmap = ModuleBitmap.create(opened, width, height, 0xff000000 + background)
  }

  /** Draws for some time, in ms. Returns whether nothing is left to be drawn. */
  draw(time: number): boolean {
    return this.page.guard(() => this.continue(time)) ?? true
  }

  private continue(time: number): boolean {
    const { bitmap, page } = this
    const { module } = this.opened
    if (!bitmap) return true
    const pause = DrawingPause.of(module)
    pause.end = platform.elapsed() + time
    const state = this.isStarted
      ? module.FPDF_RenderPage_Continue(page.handle, pause.at)
      : module.FPDF_RenderPageBitmap_Start(bitmap.handle, page.handle, ...this.placement, page.flags, pause.at)
    this.isStarted = true
    if (state === unfinished) return false
    page.finish(bitmap.handle)
    return true
  }

  /** Picture of the page as far as it has been drawn, or undefined if the page can't be drawn. */
  get pixels(): Pixels | undefined {
    return this.bitmap?.read(this.piece.memory)
  }

  /** Must be called when the picture is complete, or no longer needed. */
  close(): void {
    const { bitmap, page, isStarted } = this
    this.lose()
    if (isStarted) this.opened.module.FPDF_RenderPage_Close(page.handle)
    bitmap?.free()
    page.release(this)
  }

  /** Called when the WebAssembly module has crashed, and nothing in its memory can be used any more. */
  lose(): void {
    this.bitmap = undefined
    this.isStarted = false
  }

  /** Left, top, width and height of the whole page in pixels of the picture, and its clockwise quarter turns. */
  private get placement(): readonly [number, number, number, number, number] {
    const { matrix } = this.piece
    const { width, height } = this.page
    const [x1, y1] = [matrix.mapX(0, 0), matrix.mapY(0, 0)]
    const [x2, y2] = [matrix.mapX(width, height), matrix.mapY(width, height)]
    const turns = Math.round(Math.atan2(matrix.b, matrix.a) / (Math.PI / 2)) & 3
    const [left, top, wide, high] = [Math.min(x1, x2), Math.min(y1, y2), Math.abs(x2 - x1), Math.abs(y2 - y1)]
    return [Math.round(left), Math.round(top), Math.round(wide), Math.round(high), turns]
  }
}
