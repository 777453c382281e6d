import type { PresetPattern } from '../base/constants/drawing-codes'
import type { FontRecord, FontSlot, FontStyle, TextFonts } from '../libfont/font-types'
import type { Matrix2D, Point } from './matrix-2d'

/** Result of the drawing: pixels, printable commands, geometry, calls to a native host, or only the bounding box. */
export type RendererKind = 'canvas' | 'commandStream' | 'textPath' | 'native' | 'bounds'

/** Purpose of a drawing, as far as drawing code depends on it. Nothing is set for a page on the screen. */
export interface DrawingPurpose {
  /** Whether a small picture of a page is drawn, without editing aids. */
  readonly isThumbnail?: boolean
  /** Whether objects that keep their size on the screen at every zoom are drawn as at zoom 1, as on paper. */
  readonly hasFixedScale?: boolean
  /** Whether paths are filled but not stroked. */
  readonly withoutStrokes?: boolean
  /** Whether paths without a fill are ignored, for example to measure the body of a shape. */
  readonly onlyFilledPaths?: boolean
}

/** Area in mm, before any transform. */
export interface PageArea {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Part of a document that is drawn between `beginCommand` and `endCommand`. */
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
 * Side on which a pixel-aligned line gets thicker: after its nominal position (down or right), on both sides, or before
 * it (up or left).
 */
export const LineAlignment = { After: 0, Center: 1, Before: 2 } as const
export type LineAlignment = (typeof LineAlignment)[keyof typeof LineAlignment]

/** Bounding box in device pixels. An empty box has x > r and y > b. */
export interface PixelBounds {
  x: number
  y: number
  r: number
  b: number
}

/** Owner of the lock that a mark shows: nobody, the user because of unsaved changes, or another user. */
export type LockMarkKind = 'none' | 'own' | 'other'

/**
 * How an image is repeated inside the current path. The scales are the size of an image pixel, and the offsets are the
 * position of a tile, both in the coordinates of `matrix`.
 */
export interface TextureFill {
  /** Transform that is applied around the tiling. If it is missing, only the current transform applies. */
  matrix?: Readonly<Matrix2D>
  /** Address of an image in the image cache. */
  image: string
  /** Colours of the image, or undefined if it keeps its own. */
  colors?: TwoColors | undefined
  /** Opacity from 0 to 1. */
  alpha: number
  scaleX: number
  scaleY: number
  offsetX: number
  offsetY: number
  /** Whether every second tile is mirrored horizontally. */
  flipHorizontal: boolean
  /** Whether every second tile is mirrored vertically. */
  flipVertical: boolean
}

/** Small text in a box, as shown at the headers and footers of a page. */
export interface LabelBox {
  fontName: string
  /** Font size in points at zoom 1. The box has the same size on the screen at every zoom. */
  fontSize: number
  text: string
  x: number
  y: number
  /** Whether the box is below y instead of above it. */
  below: boolean
  /** Whether x is measured from the right edge of the page, with the box to the left of it. */
  fromRight: boolean
}

/** Colour of a fill. Components and alpha are from 0 to 255. */
export interface FillColor {
  readonly red: number
  readonly green: number
  readonly blue: number
  readonly alpha: number
}

/** Colours in which a picture is painted instead of its own: those for black and for white. */
export type TwoColors = readonly [dark: FillColor, light: FillColor]

/** Rectangle in mm, in the coordinates of the current transform. */
export interface FillBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface GradientStop {
  /** Position from 0 to 1. Stops are sorted by it. */
  readonly position: number
  readonly color: FillColor
}

/** Direction of a linear gradient. */
export interface LinearShade {
  /** Clockwise angle in radians. 0 points to the right. */
  readonly angle: number
  /** Whether the angle is stretched with the box, so that 45° follows the diagonal. */
  readonly scale: boolean
}

/** Gradient from the focus, which has the first colour, to the edge of the box, which has the last one. */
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
  /** Box whose upper left corner is the origin of the pattern. */
  readonly box: FillBox
}

export interface LineShape {
  readonly join: 'round' | 'bevel' | 'miter'
  readonly cap: 'butt' | 'round' | 'square'
  /** Longest extent of a sharp corner, in line widths. Longer corners are cut off. */
  readonly miterLimit: number
}

/** Shadow of painted objects. Offset and blur are in mm of the page, regardless of the current transform. */
export interface PaintShadow {
  readonly x: number
  readonly y: number
  readonly blur: number
  readonly color: FillColor
}

/**
 * Interface through which all views and model objects draw. Lengths and positions are in mm, in the coordinates of the
 * current transform. Colour components and alphas are from 0 to 255. The y of a text is its baseline. A renderer
 * ignores calls that have no meaning for it.
 */
export interface RendererBase {
  readonly kind: RendererKind
  readonly purpose: DrawingPurpose
  /** Area outside of which drawings can be left out, or undefined if everything is visible. */
  visibleArea: PageArea | undefined
  /** If defined, called for each drawing object instead of drawing it, for slide transitions. */
  objectDrawer: ((object: object) => void) | undefined
  /** Factor from 0 to 1 for the alpha of everything that is drawn. */
  globalAlpha: number
  /**
   * If defined, every point of the paths that are built is added to this list, without any transform. Line ends are
   * placed with these points.
   */
  pathPoints: Point[] | undefined
  /** Transform that is applied after every other one, for a page that is shown rotated. Only canvases have it. */
  pageTurn?: Readonly<Matrix2D> | undefined
  /** Whether shapes are drawn without their text. */
  skipsText?: boolean

  setPenColor(red: number, green: number, blue: number, alpha: number): void
  /**
   * Sets the pen width in micrometres, while all other lengths are in mm. 0 draws lines of one device pixel at any
   * zoom.
   */
  setPenWidth(micrometres: number): void
  /** Sets alternating lengths of dashes and gaps. An empty list draws solid lines. */
  setDashPattern(lengths: readonly number[]): void
  setBrushColor(red: number, green: number, blue: number, alpha: number): void
  /**
   * Fills with an image of the image cache until the next brush colour is set. `mode` selects stretching or tiling.
   * Only renderers that write commands support this. On a canvas, `drawImage` and `fillTexture` paint images.
   */
  setBrushTexture(image: string, mode: number): void

  /**
   * Sets how colours are painted until the state is restored. "multiply" lets everything below show through. Missing if
   * the renderer always covers what is below.
   */
  setBlendMode?(mode: 'normal' | 'multiply'): void

  /** Replaces the current transform. See `Matrix2D` for the six numbers. */
  transform(a: number, b: number, c: number, d: number, e: number, f: number): void
  setTransformMatrix(matrix: Readonly<Matrix2D>): void
  /** Saves transform, clip, integer grid, line shape, shadow and blend mode until the matching `restoreState`. */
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
  /** Begins a new path that consists of a rectangle. */
  rect(x: number, y: number, width: number, height: number): void
  /** Fills a rectangle without changing the current path. */
  fillRect(x: number, y: number, width: number, height: number): void

  /** Limits the clip to a rectangle. Allowed only between `saveState` and `restoreState`. */
  addClipRect(x: number, y: number, width: number, height: number): void
  /** Begins a path that becomes the clip when `endClipPath` is called. */
  beginClipPath(): void
  endClipPath(): void

  /**
   * Draws an image of the image cache. Draws nothing if the image is missing, still loading or damaged. Without
   * `colors`, it keeps its own.
   */
  drawImage(image: string, x: number, y: number, width: number, height: number, colors?: TwoColors): void

  setFont(font: Readonly<FontRecord>): void
  /** Sets the text properties from which `setFontSlot` takes its fonts. */
  setTextProps(props: TextFonts): void
  /** Sets the font of a slot, with its size multiplied by `scale`. */
  setFontSlot(slot: FontSlot, scale?: number): void
  /** Sets a font with its size in points. Fast if the font is the current one. */
  setFontByName(name: string, size: number, style: FontStyle): void

  /** Draws the first character of the text. */
  fillChar(x: number, y: number, text: string): void
  fillCodePoint(x: number, y: number, codePoint: number): void
  /** Draws a glyph, given by its index in the current face. `codePoints` are the characters that it represents. */
  fillGlyph(glyph: number, x: number, y: number, codePoints?: readonly number[]): void
  /** Draws a text. Returns the bounding box of the painted pixels if `wantBounds` is true. */
  fillText(text: string, x: number, y: number, wantBounds?: boolean): PixelBounds | undefined
  /** Draws the first character of the text, stretched to a size in device pixels. */
  fillCharSized(x: number, y: number, text: string, width: number, height: number): void

  /**
   * Sets whether points are moved to device pixels, which keeps hairlines and borders sharp. The sides of rectangles
   * are moved to the nearest edge between two pixels, all other points to the pixel that contains them. A line and a
   * fill therefore only meet at every zoom if their position is a whole number of device pixels.
   */
  setIntegerGrid(on: boolean): void
  getIntegerGrid(): boolean

  /** Draws a line that fills the pixels of both ends and all pixels between them. */
  drawHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void
  drawVerticalLine(alignment: LineAlignment, x: number, y1: number, y2: number, thickness: number): void
  /** Draws two lines of the given thickness, with a gap of the same thickness between them. */
  drawDoubleHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void
  /** Draws a border line that is longer by the two extensions, so that corners are closed. */
  drawHorizontalLineExt(
    alignment: LineAlignment,
    y: number,
    x1: number,
    x2: number,
    thickness: number,
    leftExtension: number,
    rightExtension: number,
  ): void

  /** Informs recording renderers which part of the document is drawn until the matching `endCommand`. */
  beginCommand(command: RendererCommand): void
  endCommand(): void
  /**
   * Informs the renderer that what is drawn next belongs to this character of the line, even if it is a blank. `isRest`
   * means that the character has no glyph of its own, because the previous glyph also shows it. Only renderers that
   * distinguish characters have this method.
   */
  addCharacter?(text: string, isRest: boolean): void

  /** Draws the lock mark beside a paragraph, from y1 down to y2. */
  drawLockMarker(kind: LockMarkKind, x: number, y1: number, y2: number): void
  /** Draws the lock mark around a drawing object. */
  drawLockFrame(kind: LockMarkKind, x: number, y: number, width: number, height: number): void
  /** Draws lock marks around polygons, for example around lines of text. */
  drawLockPolygons(kind: LockMarkKind, polygons: readonly (readonly Point[])[]): void
  drawAnchorIcon(x: number, y: number): void
  /** Draws one of the two brackets around a piece of text: "[" if it opens to the right, otherwise "]". */
  drawBracketMark(x: number, y: number, height: number, mark: { opensRight: boolean; selected: boolean }): void
  /** Draws only the vertical stroke of a bracket, in the pen colour. */
  drawBarMark(x: number, y: number, height: number): void
  drawLabelBox(label: Readonly<LabelBox>): void
  /** Paints a half transparent colour over everything that was drawn. */
  tintPage(): void
  /** Fills the current path with a repeated image. */
  fillTexture(texture: Readonly<TextureFill>): void
  fillGradient(gradient: Readonly<GradientFill>): void
  /** Strokes the current path with a gradient. Renderers without this method only stroke in the pen colour. */
  strokeGradient?(gradient: Readonly<GradientFill>): void
  /**
   * Fills the current path with a hatch. Its dots are as large as a layout pixel, at every zoom unless
   * `purpose.hasFixedScale` is true.
   */
  fillPattern(fill: Readonly<PatternFill>): void
  /** Sets the shape of line ends and corners until the state is restored. */
  setLineShape(shape: Readonly<LineShape>): void
  /**
   * Sets a shadow that is drawn instead of the objects that cast it, until the state is restored or `shadow` is
   * undefined. The shadow of a transparent or hollow drawing can therefore be painted below all of it.
   */
  setShadow(shadow?: Readonly<PaintShadow>): void
}
