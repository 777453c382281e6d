/** What the viewer asks of the code that reads PDF files: `CDrawingFile` is made of packages, tests have a fake one. */
import type { Matrix2D, Point } from '../../common/graphics/matrix-2d'
import type { PdfAppearanceState } from './pdf-codes'
import type { RawObjects } from './raw-objects'

export type QuarterTurn = 0 | 90 | 180 | 270

export interface ModulePage {
  /** Of the unturned page, in pixels at `Dpi`. */
  readonly W: number
  readonly H: number
  readonly Dpi: number
  /** By which the module knows the page, whatever is done to the order of pages. */
  readonly originIndex: number
  /** Clockwise. */
  readonly Rotate: QuarterTurn
}

/** RGBA, row by row from the top. */
export interface Pixels {
  readonly data: Uint8ClampedArray<ArrayBuffer>
  readonly width: number
  readonly height: number
}

/** A part of a page's picture, of any size and turn. */
export interface PagePiece {
  readonly width: number
  readonly height: number
  /** From points of the unturned page to pixels of the piece. */
  readonly matrix: Readonly<Matrix2D>
  /** 0xRRGGBB. */
  readonly background: number
  /** Shows the annotations that paper has, in place of those of the screen. */
  readonly isPrinted?: boolean | undefined
  /** Memory for the pixels, at least four bytes each. Without it they get their own, which takes longer than drawing them. */
  readonly memory?: Uint8ClampedArray<ArrayBuffer> | undefined
}

/** The picture of a field or an annotation in one state; (x, y) leads from the corner of its rectangle to the picture's. */
export interface Appearance extends Pixels {
  readonly x: number
  readonly y: number
}

/** A check box looks different when it is on. */
export type Appearances = Readonly<
  Partial<Record<PdfAppearanceState, Appearance | { readonly Yes?: Appearance; readonly Off?: Appearance }>>
>

/**
 * A place in the file. `page` is an origin index where the file names the place; the point is in points of the unturned page, and
 * missing where the whole page is meant.
 */
export interface PdfDestination {
  readonly page: number
  readonly x?: number | undefined
  readonly y?: number | undefined
}

export interface PointRect {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** An area of a page that leads elsewhere; in points of the unturned page. */
export interface PdfLink extends PointRect {
  readonly address?: string | undefined
  readonly destination?: PdfDestination | undefined
}

export interface PdfOutlineEntry {
  readonly title: string
  /** From 0. */
  readonly level: number
  /** Missing for an entry that leads nowhere. */
  readonly destination: PdfDestination | undefined
}

/** What is to be taken out of a page, in points of the unturned page; and the colour of what comes there, from 0 to 255. */
export interface Redaction {
  readonly page: number
  readonly quads: readonly (readonly number[])[]
  readonly color: readonly [red: number, green: number, blue: number]
  /** Whether annotations and fields lie under a mark, by their numbers: they can stand elsewhere by now than in the file. */
  readonly covered?: ReadonlyMap<number, boolean>
}

/** What pictures of pages show of a field that is another one than in the file. */
export interface ShownField {
  readonly isOnScreen: boolean
  readonly isOnPaper: boolean
  /** The name of one of its looks, for those that can be on and off. */
  readonly state?: string | undefined
}

/** One opened file. All calls are synchronous but `readObjects`. */
export interface PdfRenderingModule {
  /** Answers a `PdfOpenResult`. The bytes must not change as long as the file is open. */
  loadFromData(bytes: Uint8Array): number
  /** For a file that needs one. */
  loadFromDataWithPassword(password: string): number
  /** Another file with the same pages and annotations takes the place of the open one. */
  replaceFile(bytes: Uint8Array, password: string): void
  close(): void

  getType(): number
  getPages(): readonly ModulePage[]
  /**
   * Of the annotations that pictures of pages show: without `isShown`, somebody else draws this one from now on, or nobody. `way`
   * leads from where the file has it to where it is shown, in points of the unturned page.
   */
  showAnnotation(originIndex: number, objectNumber: number, isShown: boolean, way?: Readonly<Matrix2D>): void
  /** The same for a field; without `shown`, as the file says. */
  showField(originIndex: number, objectNumber: number, shown?: ShownField): void
  /** Pages from there on are about to come. What was asked of others with these indexes, which are gone for good, means nothing for them. */
  forgetPages(first: number): void
  /** The whole unturned page. Undefined when it can't be drawn. */
  getPagePixmap(originIndex: number, width: number, height: number, background: number): Pixels | undefined
  getPagePiece(originIndex: number, piece: PagePiece): Pixels | undefined
  /** How a field or an annotation looks that has `width` by `height` pixels. */
  getAppearance(originIndex: number, objectNumber: number, width: number, height: number): Appearances | undefined
  /** The stream that `PageTextReader` reads. */
  getPageText(originIndex: number): Uint8Array<ArrayBuffer>
  getPageLinks(originIndex: number): readonly PdfLink[]
  getStructure(): readonly PdfOutlineEntry[]

  /**
   * What the file says of fields and annotations; undefined when it has none. To be awaited before they are loaded. `next` is a file
   * that is about to take its place.
   */
  readObjects(password: string, next?: Uint8Array): Promise<RawObjects | undefined>
  /** Another file, with the protection of this one. The password is the one that this file was opened with. */
  protect(bytes: Uint8Array<ArrayBuffer>, password: string): Uint8Array<ArrayBuffer>
  readonly isProtected: boolean
  /** The file without what stands there, which nobody can read again. `page` is the origin index. */
  redact(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    redactions: readonly Redaction[],
  ): Promise<Uint8Array<ArrayBuffer>>
  /** A file of these pages alone, without protection. */
  extractPages(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    pages: readonly number[],
  ): Promise<Uint8Array<ArrayBuffer>>
  /** The file with all pages of another one behind its own. Fails when that can't be opened. */
  mergePages(
    bytes: Uint8Array<ArrayBuffer>,
    password: string,
    added: Uint8Array<ArrayBuffer>,
  ): Promise<Uint8Array<ArrayBuffer>>
  /** Another file, without the objects that nothing leads to. */
  rewrite(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer>
  /** Above the numbers of all objects of the file. */
  getStartID(): number
  getInteractiveFormsStandardFonts(): readonly string[]
  getInteractiveFormsEmbeddedFonts(): readonly string[]
  getFontByID(name: string): Uint8Array | undefined

  /** It had failed, and waits for the password to open the file again. Meanwhile it had nothing to say of any page. */
  onRestart: (() => void) | undefined
  onRepaintPages: ((pages: readonly number[]) => void) | undefined
  onRepaintAnnotations: ((pages: readonly number[]) => void) | undefined
  onRepaintForms: ((pages: readonly number[]) => void) | undefined
  onUpdateStatistics: ((...counts: readonly number[]) => void) | undefined
  isPunctuation: ((code: number) => boolean) | undefined
}

/** Nobody asks for more links of a page. */
export const mostLinks = 5000

/** `point` of the page's own space, upwards, on the page as it is shown unturned. */
export function pointOnPage({ left, top }: PointRect, { x, y }: Point): Point {
  return { x: x - left, y: top - y }
}
