/** Interface of the code that reads and draws PDF files, which `CDrawingFile` implements. */
import type { PDFDocument } from '@cantoo/pdf-lib'
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import type { PagePainting } from './page-painting'
import type { PdfAppearanceState } from './pdf-codes'
import type { RawFileUse } from './raw-file'
import type { RawObjects } from './raw-objects'

export type QuarterTurn = 0 | 90 | 180 | 270

export interface ModulePage {
  /** Width of the unrotated page, in pixels at `Dpi`. */
  readonly W: number
  /** Height of the unrotated page, in pixels at `Dpi`. */
  readonly H: number
  readonly Dpi: number
  /** Index of the page in the opened file, which stays the same when pages are moved. */
  readonly originIndex: number
  /** Clockwise rotation in degrees. */
  readonly Rotate: QuarterTurn
}

/** A picture in RGBA, row by row from the top. */
export interface Pixels {
  readonly data: Uint8ClampedArray<ArrayBuffer>
  readonly width: number
  readonly height: number
}

/** A part of a page to be drawn, at any size and rotation. */
export interface PagePiece {
  readonly width: number
  readonly height: number
  /** Transforms points of the unrotated page to pixels of the piece. */
  readonly matrix: Readonly<Matrix2D>
  /** Background colour as 0xRRGGBB. */
  readonly background: number
  /** Whether the annotations for printing are drawn, instead of those for the screen. */
  readonly isPrinted?: boolean | undefined
  /**
   * Buffer for the pixels, with at least four bytes for each. Without it a new buffer is allocated, which takes longer
   * than the drawing.
   */
  readonly memory?: Uint8ClampedArray<ArrayBuffer> | undefined
}

/**
 * Picture of a field or an annotation in one state. (x, y) is its offset from the upper left corner of the object's
 * rectangle.
 */
export interface Appearance extends Pixels {
  readonly x: number
  readonly y: number
}

/** Pictures of a field or an annotation by state. A check box has one for on ("Yes") and one for off. */
export type Appearances = Readonly<
  Partial<Record<PdfAppearanceState, Appearance | { readonly Yes?: Appearance; readonly Off?: Appearance }>>
>

/** A position in the document, in points of the unrotated page. */
export interface PdfDestination {
  /** Origin index of the page if the destination comes from the file, otherwise its current index. */
  readonly page: number
  /** Undefined if the destination has no horizontal position. The whole page is meant if `y` is missing too. */
  readonly x?: number | undefined
  /** Undefined if the destination has no vertical position. */
  readonly y?: number | undefined
}

export interface PointRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** An area of a page that leads to a web address or another place in the document, in points of the unrotated page. */
export interface PdfLink extends PointRect {
  readonly address?: string | undefined
  readonly destination?: PdfDestination | undefined
}

export interface PdfOutlineEntry {
  readonly title: string
  /** Nesting level, starting at 0. */
  readonly level: number
  /** Undefined if the entry leads nowhere. */
  readonly destination: PdfDestination | undefined
}

/** Areas of a page whose content is to be removed. */
export interface Redaction {
  /** Origin index of the page. */
  readonly page: number
  /** Corners of the areas, in points of the unrotated page. */
  readonly quads: readonly (readonly number[])[]
  /** Colour that fills the areas afterwards, with values from 0 to 255. */
  readonly color: readonly [red: number, green: number, blue: number]
  /** Whether annotations and fields are removed, by object number. Their position in the file can be outdated. */
  readonly covered?: ReadonlyMap<number, boolean>
  /** Texts of the removed annotations, fields and drawings. Their words are hidden like those of the page. */
  readonly removedTexts?: readonly string[]
  /** Called with a function that hides those words of a text that are blacked out everywhere on the page. */
  readonly onWordsFound?: (hide: (text: string) => string) => void
  /** Called if attached files were removed from the file, because they can contain the same words. */
  readonly onDataRemoved?: () => void
}

/** How pictures of pages show a field, if this differs from the file. */
export interface ShownField {
  readonly isOnScreen: boolean
  readonly isOnPaper: boolean
  /** Name of the appearance to be drawn, for fields that can be on or off. */
  readonly state?: string | undefined
}

/** An opened PDF file. */
export interface PdfRenderingModule {
  /** Opens a file and returns a `PdfOpenResult`. The bytes must not change as long as the file is open. */
  loadFromData(bytes: Uint8Array<ArrayBuffer>): number
  /** Opens the loaded file with a password, and returns a `PdfOpenResult`. */
  loadFromDataWithPassword(password: string): number
  /** Replaces the open file with another one that has the same pages and annotations. */
  replaceFile(bytes: Uint8Array<ArrayBuffer>, password: string): void
  close(): void

  getType(): number
  getPages(): readonly ModulePage[]
  /**
   * Sets whether pictures of a page show an annotation. It is hidden if it has been deleted or is drawn by other code.
   * `transform` converts its position in the file to the position where it is shown, in points of the unrotated page.
   */
  showAnnotation(originIndex: number, objectNumber: number, isShown: boolean, transform?: Readonly<Matrix2D>): void
  /** Sets how pictures of a page show a field. If `shown` is undefined, they show it as in the file. */
  showField(originIndex: number, objectNumber: number, shown?: ShownField): void
  /**
   * Discards the settings of `showAnnotation` and `showField` for all pages from index `first`, because new pages will
   * get these indexes.
   */
  forgetPages(first: number): void
  /** Draws a whole unrotated page. Returns undefined if that fails. */
  getPagePixmap(originIndex: number, width: number, height: number, background: number): Pixels | undefined
  getPagePiece(originIndex: number, piece: PagePiece): Pixels | undefined
  /**
   * Begins a picture that is drawn in steps. It is for the screen, and its matrix may turn the page only by quarters.
   * Returns undefined if the page can't be drawn.
   */
  startPainting(originIndex: number, piece: PagePiece): PagePainting | undefined
  /** Draws a field or an annotation in all its states, with `width` by `height` pixels. */
  getAppearance(originIndex: number, objectNumber: number, width: number, height: number): Appearances | undefined
  /** Returns the text of a page as a stream for `PageTextReader`. */
  getPageText(originIndex: number): Uint8Array<ArrayBuffer>
  getPageLinks(originIndex: number): readonly PdfLink[]
  getStructure(): readonly PdfOutlineEntry[]

  /**
   * Reads the fields and annotations of the file. Must be called before they are loaded into the document. Returns
   * undefined if there are none. `next` is a file that is about to replace this one.
   */
  readObjects(password: string, next?: Uint8Array<ArrayBuffer>): Promise<RawObjects | undefined>
  /** Loads the objects of this file, or of another version of it, without protection. */
  loadRaw(bytes: Uint8Array<ArrayBuffer>, password: string, use: RawFileUse): Promise<PDFDocument>
  /** Protects another file in the same way as this one. `password` is the one that this file was opened with. */
  protect(bytes: Uint8Array<ArrayBuffer>, password: string): Uint8Array<ArrayBuffer>
  /** Whether the file is encrypted. False if only its attachments are, which stay as they are. */
  readonly isProtected: boolean
  /** Returns the file without the content in the given areas, which can't be recovered. */
  redact(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    redactions: readonly Redaction[],
  ): Promise<Uint8Array<ArrayBuffer>>
  /** Creates an unprotected file from some pages of this one. */
  extractPages(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    pages: readonly number[],
  ): Promise<Uint8Array<ArrayBuffer>>
  /** Returns the file with all pages of the file `added` after its own. Fails if `added` can't be opened. */
  mergePages(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    added: Uint8Array<ArrayBuffer>,
  ): Promise<Uint8Array<ArrayBuffer>>
  /** Returns another file without the objects that nothing refers to. */
  rewrite(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer>
  /** Returns a number above those of all objects in the file, or 1 if no fields or annotations have been read. */
  getStartID(): number
  getInteractiveFormsStandardFonts(): readonly string[]
  getInteractiveFormsEmbeddedFonts(): readonly string[]
  getFontByID(name: string): Uint8Array | undefined
  /** Adds the font that `onMissingFont` has asked for with the same letter. */
  addFont(letter: string, bytes: Uint8Array): void

  /**
   * Called after a crash, when a new module is ready to open the file with its password. Until then, all calls for
   * pages return nothing.
   */
  onRestart: (() => void) | undefined
  /**
   * Called when text needs a font with this letter, which is neither in the file nor in the WebAssembly module. The
   * text isn't shown until the font has been added and the file has been opened again.
   */
  onMissingFont: ((letter: string) => void) | undefined
  onRepaintPages: ((pages: readonly number[]) => void) | undefined
  onRepaintAnnotations: ((pages: readonly number[]) => void) | undefined
  onRepaintForms: ((pages: readonly number[]) => void) | undefined
  onUpdateStatistics: ((...counts: readonly number[]) => void) | undefined
  isPunctuation: ((code: number) => boolean) | undefined
}

/** Largest number of links that are read from a page. */
export const mostLinks = 5000

/**
 * Converts a point from the page's own coordinates, with y upwards, to those of the visible unrotated page, with y
 * downwards.
 */
export function pointOnPage({ left, top }: PointRect, { x, y }: Point): Point {
  return { x: x - left, y: top - y }
}
