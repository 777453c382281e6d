import type { PDFDocumentLoadingTask, PDFDocumentProxy } from 'pdfjs-dist'
import type { AnnotationEditorUIManager } from 'pdfjs-dist/types/src/display/editor/tools'
import { highlightColors } from './annotation-modes'
import { createComponentTexts } from './component-texts'
import { components, core, libraryFolder } from './pdf-library'
import { findViewPlace, rememberViewPlace, type ViewPlace } from './view-history'

/** Space on each side of a page that fills the width, in CSS pixels. */
const PAGE_MARGIN = 8
/**
 * Largest number of pixels that are drawn for a page. Larger pages are magnified, because ten of them must fit into a
 * phone's memory.
 */
const MAX_CANVAS_PIXELS = 2 ** 22
/** Delay after which pages are drawn again. Until then, pinching only stretches them. */
const PINCH_DRAWING_DELAY_MS = 400
const REMEMBER_DELAY_MS = 500

/** Thrown if the document is protected and the user gave no password. */
export class PasswordRefusedError extends Error {}

/** Connects the components of the viewer, and contains the single document that they show. */
export class ViewerApp {
  readonly eventBus = new components.EventBus()
  readonly viewer: InstanceType<typeof components.PDFViewer>
  readonly downloads = new components.DownloadManager()
  /** Undefined if no document is open, or if the document can't be annotated. */
  annotations: AnnotationEditorUIManager | undefined
  document: PDFDocumentProxy | undefined
  /** Address from which the document was loaded. */
  address = ''

  readonly #container: HTMLDivElement
  readonly #links: InstanceType<typeof components.PDFLinkService>
  #loading: PDFDocumentLoadingTask | undefined
  #rememberTimer: ReturnType<typeof setTimeout> | undefined

  /** `container` is the scrolling element that contains the pages. */
  constructor(container: HTMLDivElement) {
    const { eventBus } = this
    this.#container = container
    this.#links = new components.PDFLinkService({ eventBus, externalLinkTarget: components.LinkTarget.BLANK })
    const findController = new components.PDFFindController({ eventBus, linkService: this.#links })
    const l10n = createComponentTexts()
    void l10n.translate(container)
    this.viewer = new components.PDFViewer({
      container,
      eventBus,
      findController,
      linkService: this.#links,
      downloadManager: this.downloads,
      l10n,
      imageResourcesPath: `${libraryFolder}images/`,
      maxCanvasPixels: MAX_CANVAS_PIXELS,
      removePageBorders: true,
      annotationEditorHighlightColors: Object.entries(highlightColors)
        .map(([name, color]) => `${name}=${color}`)
        .join(),
    })
    this.#links.setViewer(this.viewer)

    eventBus.on('annotationeditoruimanager', (event: { uiManager: AnnotationEditorUIManager }) => {
      this.annotations = event.uiManager
    })
    eventBus.on('updateviewarea', () => {
      clearTimeout(this.#rememberTimer)
      this.#rememberTimer = setTimeout(() => this.#rememberPlace(), REMEMBER_DELAY_MS)
    })
    this.#zoomByPinching()
    this.#fitToNewWidths()
  }

  /**
   * Opens a document at the position where the user left it. The promise is rejected if the document can't be read.
   * `askPassword` returns undefined if the user cancels.
   */
  async open(address: string, askPassword: (isRetry: boolean) => Promise<string | undefined>): Promise<void> {
    this.address = address
    const loading = core.getDocument({
      url: address,
      cMapUrl: `${libraryFolder}cmaps/`,
      standardFontDataUrl: `${libraryFolder}standard_fonts/`,
      wasmUrl: `${libraryFolder}wasm/`,
      iccUrl: `${libraryFolder}iccs/`,
      // Letters of the device's fonts have different widths and would run into each other.
      useSystemFonts: false,
    })
    this.#loading = loading
    const refusal = new Promise<never>((_, reject) => {
      loading.onPassword = async (answer: (password: string) => void, reason: number) => {
        const password = await askPassword(reason === core.PasswordResponses.INCORRECT_PASSWORD)
        if (password === undefined) reject(new PasswordRefusedError('No password was given'))
        else answer(password)
      }
    })
    const document = await Promise.race([loading.promise, refusal])
    // If the first page is damaged, the viewer would wait for it forever.
    await document.getPage(1)
    this.document = document
    const place = findViewPlace(identify(document))
    const pagesAreThere = new Promise(resolve => this.eventBus.on('pagesinit', resolve, { once: true }))
    this.viewer.setDocument(document)
    this.#links.setDocument(document)
    await pagesAreThere
    if (place) this.#showPlace(place)
    else await this.#fixZoom()
    this.eventBus.dispatch('documentloaded', { source: this })
  }

  /** Closes the document, or aborts its opening. */
  async close(): Promise<void> {
    clearTimeout(this.#rememberTimer)
    if (this.document) {
      this.#rememberPlace()
      this.viewer.setDocument(null)
      this.#links.setDocument(null)
    }
    this.document = this.annotations = undefined
    await this.#loading?.destroy()
  }

  /**
   * Lets the page fill the width. The small zoom after the first page has been drawn makes the web view draw it again.
   */
  async #fixZoom(): Promise<void> {
    this.viewer.currentScale = this.#fittingScale(this.#container.clientWidth)
    await this.viewer.onePageRendered
    console.log('fixZoom updateScale')
    this.viewer.updateScale({ scaleFactor: 1.01 })
  }

  #showPlace({ page, zoom, left, top }: ViewPlace): void {
    this.viewer.currentScale = zoom
    const destination = [null, { name: 'XYZ' }, left, top, null]
    this.viewer.scrollPageIntoView({ pageNumber: page, destArray: destination, allowNegativeOffset: true })
  }

  #rememberPlace(): void {
    const { currentScale: zoom, currentPageNumber: page } = this.viewer
    const view = this.viewer.getPageView(page - 1)
    if (!this.document || !view) return
    const { scrollLeft, scrollTop } = this.#container
    const [left, top] = view.getPagePoint(scrollLeft - view.div.offsetLeft, scrollTop - view.div.offsetTop)
    rememberViewPlace(identify(this.document), { page, zoom, left: Math.round(left), top: Math.round(top) })
  }

  /** Returns the scale at which the current page fills a container that is `width` CSS pixels wide. */
  #fittingScale(width: number): number {
    const page = this.viewer.getPageView(this.viewer.currentPageNumber - 1)
    return ((width - 2 * PAGE_MARGIN) * page.scale) / page.width
  }

  /**
   * Adapts the zoom after the phone was rotated. A page that filled the old width then fills the new one. Any other
   * zoom stays the same.
   */
  #fitToNewWidths(): void {
    let width = this.#container.clientWidth
    new ResizeObserver(() => {
      const before = width
      width = this.#container.clientWidth
      if (width === before || !this.document || !this.viewer.getPageView(0)) return
      const didFit = Math.abs(this.viewer.currentScale / this.#fittingScale(before) - 1) < 0.03
      if (didFit) this.viewer.currentScale = this.#fittingScale(width)
    }).observe(this.#container)
  }

  #zoomByPinching(): void {
    const { viewer } = this
    /** Zoom factor that the viewer hasn't applied yet, because it only uses whole percentages. */
    let rest = 1
    new core.TouchManager({
      container: this.#container,
      isPinchingDisabled: () => !this.document,
      onPinchStart: () => (rest = 1),
      onPinching: (origin: number[], distanceBefore: number, distance: number, panX: number, panY: number) => {
        const before = viewer.currentScale
        rest *= distance / distanceBefore
        viewer.updateScale({
          scaleFactor: rest,
          drawingDelay: PINCH_DRAWING_DELAY_MS,
          origin,
          pan: [panX, panY],
        })
        rest *= before / viewer.currentScale
      },
      onPanning: (x: number, y: number) => viewer.panBy(x, y),
      signal: new AbortController().signal,
    })
  }
}

/** Returns an id that stays the same if annotations are added to the file. */
function identify(document: PDFDocumentProxy): string {
  return document.fingerprints[0] ?? ''
}
