import type { PresetPattern } from '../base/constants/drawing-codes'
import type { FontRecord, FontSlot, FontStyle, TextFonts } from '../libfont/font-types'
import type { Matrix2D, Point } from './matrix-2d'

/** What becomes of the drawing: pixels, printable commands, geometry, calls to a native host, or only its extent. */
export type RendererKind = 'canvas' | 'commandStream' | 'textPath' | 'native' | 'bounds'

/** For what something is drawn, where drawing code acts on it. None of it holds for a page on the screen. */
export interface DrawingPurpose {
  /** A small picture of a page: without what only helps editing. */
  readonly isThumbnail?: boolean
  /** What has the same size on the screen at every zoom is drawn as at zoom 1, as on paper. */
  readonly hasFixedScale?: boolean
  /** Paths are filled but not stroked. */
  readonly withoutStrokes?: boolean
  /** Paths without a fill don't count, as when the extent of a shape's body is measured. */
  readonly onlyFilledPaths?: boolean
}

/** In millimetres, before any transform. */
export interface PageArea {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** The part of a document that `beginCommand` and `endCommand` enclose. */
export type RendererCommand =
  | 'document'
  | 'paragraph'
  | 'line'
  | 'shading'
  | 'underline'
  | 'strike'
  | 'leader'
  | 'paragraphBorder'
  | 'table'
  | 'tableRow'
  | 'tableCell'

/**
 * On which side of its position a pixel-aligned line grows thick: after it (down or right), on both sides, or before it
 * (up or left).
 */
export const LineAlignment = { After: 0, Center: 1, Before: 2 } as const
export type LineAlignment = (typeof LineAlignment)[keyof typeof LineAlignment]

/** In device pixels; an empty box has x > r and y > b. */
export interface PixelBounds {
  x: number
  y: number
  r: number
  b: number
}

/** Who holds the lock that a mark shows: nobody, the user's own unsaved changes, or somebody else. */
export type LockMarkKind = 'none' | 'own' | 'other'

/** How an image repeats inside the current path. */
export interface TextureFill {
  /** Applied around the tiling; without it the current transform holds. */
  matrix?: Readonly<Matrix2D>
  /** Address of an image of the image cache. */
  image: string
  /** 0 to 1. */
  alpha: number
  scaleX: number
  scaleY: number
  offsetX: number
  offsetY: number
  /** Every second tile is mirrored. */
  flipHorizontal: boolean
  flipVertical: boolean
}

/** A small text in a box, as the headers and footers of a page carry it. */
export interface LabelBox {
  fontName: string
  /** In points at zoom 1; the box keeps its size on the screen at every zoom. */
  fontSize: number
  text: string
  x: number
  y: number
  /** The box hangs below y; otherwise it stands on it. */
  below: boolean
  /** x is measured from the page's right edge and the box reaches to the left. */
  fromRight: boolean
}

/** Components and alpha run from 0 to 255. */
export interface FillColor {
  readonly red: number
  readonly green: number
  readonly blue: number
  readonly alpha: number
}

/** In millimetres of the current transform's space. */
export interface FillBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface GradientStop {
  /** 0 to 1; stops stand in this order. */
  readonly position: number
  readonly color: FillColor
}

/**
 * In which direction the colours of a linear gradient follow each other: an angle in radians, clockwise from the right,
 * that a `scale` bends towards the box's diagonal.
 */
export interface LinearShade {
  readonly angle: number
  readonly scale: boolean
}

/** The first colour fills the focus, the last one is at the edge of the box. */
export interface PathShade {
  readonly path: 'circle' | 'rect' | 'shape'
  readonly focus: FillBox
}

export interface GradientFill {
  readonly box: FillBox
  readonly stops: readonly GradientStop[]
  readonly shade: LinearShade | PathShade
}

export interface PatternFill {
  readonly pattern: PresetPattern
  readonly foreground: FillColor
  readonly background: FillColor
  /** The pattern is counted from its upper left corner. */
  readonly box: FillBox
}

export interface LineShape {
  readonly join: 'round' | 'bevel' | 'miter'
  readonly cap: 'butt' | 'round' | 'square'
  /** How many times as long as the line is wide a corner may reach out before it is cut off. */
  readonly miterLimit: number
}

/** Offset and blur are in millimetres of the page, whatever the current transform. */
export interface PaintShadow {
  readonly x: number
  readonly y: number
  readonly blur: number
  readonly color: FillColor
}

/**
 * What every view and every model object draws through. Lengths and positions are in millimetres of the current
 * transform's space, colour components and alphas run from 0 to 255, text stands on its baseline. A renderer that has no
 * use for a call takes it and does nothing.
 */
export interface RendererBase {
  readonly kind: RendererKind
  readonly purpose: DrawingPurpose
  /** Drawings that lie outside need not be drawn; everything shows while it is undefined. */
  visibleArea: PageArea | undefined
  /** Takes over the drawing objects, each in place of its own drawing, as slide transitions want it. */
  objectDrawer: ((object: object) => void) | undefined
  /** 0 to 1: a factor for the alpha of all that is drawn. */
  globalAlpha: number
  /** Takes every point of the paths that are built, as it is given, while there is a list; line ends are placed by them. */
  pathPoints: Point[] | undefined
  /** Only of canvases, for a page that is shown turned: follows each transform that is set. */
  pageTurn?: Readonly<Matrix2D> | undefined
  /** Shapes are drawn without their text. */
  skipsText?: boolean

  setPenColor(red: number, green: number, blue: number, alpha: number): void
  /** Not in millimetres, as all other lengths are. 0 draws lines of one device pixel at any zoom. */
  setPenWidth(micrometres: number): void
  /** The lengths of dashes and gaps in turn; none draws lines without gaps. */
  setDashPattern(lengths: readonly number[]): void
  setBrushColor(red: number, green: number, blue: number, alpha: number): void
  /**
   * Fills with an image of the image cache until the next brush colour; `mode` tells stretching from tiling. For renderers
   * that write commands: on a canvas `drawImage` and `fillTexture` do it.
   */
  setBrushTexture(image: string, mode: number): void

  /** Multiplied colours let what lies below them show through. Until the state is restored. Missing: all is painted over it. */
  setBlendMode?(mode: 'normal' | 'multiply'): void

  /** Replaces the current transform; see `Matrix2D` for the six numbers. */
  transform(a: number, b: number, c: number, d: number, e: number, f: number): void
  setTransformMatrix(matrix: Readonly<Matrix2D>): void
  /** Keeps transform, clip and integer grid until the matching `restoreState`. */
  saveState(): void
  restoreState(): void

  beginPath(): void
  moveTo(x: number, y: number): void
  lineTo(x: number, y: number): void
  quadTo(controlX: number, controlY: number, x: number, y: number): void
  curveTo(control1X: number, control1Y: number, control2X: number, control2Y: number, x: number, y: number): void
  closePath(): void
  endPath(): void
  stroke(): void
  fill(): void
  /** Begins a path that is this rectangle. */
  rect(x: number, y: number, width: number, height: number): void
  /** Leaves the current path as it is. */
  fillRect(x: number, y: number, width: number, height: number): void

  /** Narrows the clip to a rectangle; only between `saveState` and `restoreState`. */
  addClipRect(x: number, y: number, width: number, height: number): void
  /** The path that is built until `endClipPath` becomes the clip. */
  beginClipPath(): void
  endClipPath(): void

  /** Draws an image of the image cache; one that is missing, still loading or broken is left out. */
  drawImage(image: string, x: number, y: number, width: number, height: number): void

  setFont(font: Readonly<FontRecord>): void
  /** `setFontSlot` takes its fonts from here. */
  setTextProps(props: TextFonts): void
  /** Takes the font of one slot, its size multiplied by `scale`. */
  setFontSlot(slot: FontSlot, scale?: number): void
  /** Costs nothing when the font is the current one. The size is in points. */
  setFontByName(name: string, size: number, style: FontStyle): void

  /** Draws the first character of the text. */
  fillChar(x: number, y: number, text: string): void
  fillCodePoint(x: number, y: number, codePoint: number): void
  /** Draws a glyph by its index in the current face; `codePoints` are the characters that it stands for. */
  fillGlyph(glyph: number, x: number, y: number, codePoints?: readonly number[]): void
  /** Answers the pixels that were touched when they are asked for. */
  fillText(text: string, x: number, y: number, wantBounds?: boolean): PixelBounds | undefined
  /** Draws the first character of the text, stretched to a size in device pixels. */
  fillCharSized(x: number, y: number, text: string, width: number, height: number): void

  /**
   * While on, every point is moved to the device's pixels, so that hairlines and borders stay sharp: the sides of
   * rectangles to the nearest edge between two pixels, all other points to the pixel that they lie in. So a line and a
   * fill meet at every zoom only where their position is a whole number of device pixels.
   */
  setIntegerGrid(on: boolean): void
  getIntegerGrid(): boolean

  /** The line fills the pixels that its ends lie in, and all between. */
  drawHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void
  drawVerticalLine(alignment: LineAlignment, x: number, y1: number, y2: number, thickness: number): void
  /** Two lines of the given thickness, two thicknesses apart. */
  drawDoubleHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void
  /** A border line whose ends reach further by the two extensions, so that corners close. */
  drawHorizontalLineExt(
    alignment: LineAlignment,
    y: number,
    x1: number,
    x2: number,
    thickness: number,
    leftExtension: number,
    rightExtension: number,
  ): void

  /** Tells recording renderers what is drawn until the matching `endCommand`. */
  beginCommand(command: RendererCommand): void
  endCommand(): void
  /**
   * Only of renderers that tell letters apart: what is drawn next belongs to this character of the line, also when that is a
   * blank. `isRest`: it has no glyph of its own, that of the character before shows it too.
   */
  addCharacter?(text: string, isRest: boolean): void

  /** Marks a locked paragraph beside its text, from y1 down to y2. */
  drawLockMarker(kind: LockMarkKind, x: number, y1: number, y2: number): void
  /** Marks a locked drawing object all around. */
  drawLockFrame(kind: LockMarkKind, x: number, y: number, width: number, height: number): void
  /** Marks what is locked around polygons, as where lines of text are. */
  drawLockPolygons(kind: LockMarkKind, polygons: readonly (readonly Point[])[]): void
  drawAnchorIcon(x: number, y: number): void
  /** One bracket of a pair around a piece of text: "[" when it opens to the right, else "]". */
  drawBracketMark(x: number, y: number, height: number, mark: { opensRight: boolean; selected: boolean }): void
  /** The bracket's vertical stroke alone, in the pen colour. */
  drawBarMark(x: number, y: number, height: number): void
  drawLabelBox(label: Readonly<LabelBox>): void
  /** Lays a half transparent colour over all that was drawn. */
  tintPage(): void
  /** Fills the current path with repeated images. */
  fillTexture(texture: Readonly<TextureFill>): void
  /** Fills the current path. */
  fillGradient(gradient: Readonly<GradientFill>): void
  /** Fills the current path with a hatch whose pixels are CSS pixels, at every zoom. */
  fillPattern(fill: Readonly<PatternFill>): void
  /** Of the lines from now on, until the state is restored. */
  setLineShape(shape: Readonly<LineShape>): void
  /**
   * What is painted from now on does not show, only the shadow that it throws, until the state is restored or there is
   * none. So the shadow of a transparent or hollow drawing lies below all of it.
   */
  setShadow(shadow?: Readonly<PaintShadow>): void
}
