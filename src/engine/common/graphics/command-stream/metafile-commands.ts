/**
 * Commands of a printing stream. `DocumentRenderer` writes them and `StreamPlayer` reads them, both with this table.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { PresetPattern } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, byte, converted, double, enumeration, int32, Kind, list, string } from '../../base/records/records'
import { FontStyle } from '../../libfont/font-types'
import type { FillColor, GradientStop, LineShape, PathShade, RendererCommand } from '../renderer-base'

/** Command in a stream: one byte with its code, followed by the arguments. */
export interface MetafileCommand<Args extends readonly unknown[]> {
  readonly code: number
  write(stream: MemoryStream, ...args: Args): void
  /** Reads the arguments. The code must have been read already. Returns undefined if an argument is invalid. */
  read(stream: BinaryStreamReader): Args | undefined
}

type Kinds<Args extends readonly unknown[]> = { readonly [Place in keyof Args]: Kind<Args[Place], unknown> }

function command<Args extends readonly unknown[]>(code: number, ...kinds: Kinds<Args>): MetafileCommand<Args>
function command(code: number, ...kinds: readonly Kind<unknown, unknown>[]): MetafileCommand<readonly unknown[]> {
  return {
    code,
    write(stream, ...args) {
      stream.writeByte(code)
      for (let i = 0; i < kinds.length; i++) kinds[i]!.write(stream, args[i])
    },
    read(stream) {
      const args = kinds.map(kind => kind.read(stream))
      return args.includes(undefined) ? undefined : args
    },
  }
}

/** Returns a colour as a number: red + green × 256 + blue × 65,536. */
export function packColor({ red, green, blue }: Pick<FillColor, 'red' | 'green' | 'blue'>): number {
  return Math.round(red) | (Math.round(green) << 8) | (Math.round(blue) << 16)
}

export function unpackColor(color: number, alpha: number): FillColor {
  return { red: color & 0xff, green: (color >> 8) & 0xff, blue: (color >> 16) & 0xff, alpha }
}

const gradientStop = new (class extends Kind<GradientStop> {
  write(stream: MemoryStream, { position, color }: GradientStop): void {
    stream.writeDouble(position)
    stream.writeInt32(packColor(color))
    stream.writeByte(Math.round(color.alpha))
  }

  read(stream: BinaryStreamReader): GradientStop {
    return { position: stream.readDouble(), color: unpackColor(stream.readInt32(), stream.readByte()) }
  }
})()

/** Entry of a document outline, with the position in the text to which it leads. */
export interface OutlineEntry {
  readonly level: number
  /** Page index, starting at 0. */
  readonly page: number
  /** x on the page, in mm. */
  readonly x: number
  /** y on the page, in mm. */
  readonly y: number
  readonly text: string
}

const outlineEntry = new (class extends Kind<OutlineEntry> {
  write(stream: MemoryStream, { level, page, x, y, text }: OutlineEntry): void {
    stream.writeInt32(level)
    stream.writeInt32(page)
    stream.writeDouble(x)
    stream.writeDouble(y)
    stream.writeCommandString(text)
  }

  read(stream: BinaryStreamReader): OutlineEntry {
    return {
      level: stream.readInt32(),
      page: stream.readInt32(),
      x: stream.readDouble(),
      y: stream.readDouble(),
      text: stream.readString(),
    }
  }
})()

const documentStringNames = ['title', 'author', 'subject', 'keywords'] as const
/** Texts that describe a printed document. */
export type DocumentStrings = { readonly [Name in (typeof documentStringNames)[number]]?: string | undefined }

/** Kind for `DocumentStrings`, stored as a bit mask of the texts that exist, followed by these texts. */
const documentStrings = new (class extends Kind<DocumentStrings> {
  write(stream: MemoryStream, strings: DocumentStrings): void {
    const start = stream.pos
    stream.skip(4)
    let mask = 0
    documentStringNames.forEach((name, index) => {
      const text = strings[name]
      if (text === undefined) return
      mask |= 1 << index
      stream.writeCommandString(text)
    })
    const end = stream.pos
    stream.seek(start)
    stream.writeInt32(mask)
    stream.seek(end)
  }

  read(stream: BinaryStreamReader): DocumentStrings {
    const mask = stream.readInt32()
    const present = documentStringNames.filter((_, index) => mask & (1 << index))
    return Object.fromEntries(present.map(name => [name, stream.readString()]))
  }
})()

const box = [double, double, double, double] as const

export const BrushType = { Solid: 1000, Texture: 3008 } as const
/** How a texture brush covers the filled area. */
export const TextureMode = { Stretch: 0, Tile: 1 } as const
export type TextureMode = (typeof TextureMode)[keyof typeof TextureMode]
/** Bits of the argument of `paint`. */
export const PaintFlag = { Stroke: 1, Fill: 2 } as const
/** Effect of `endClip`: adds the current path as a clip, or removes all clips. */
export const ClipEnd = { Clip: 0, AllOff: 1 } as const

/** Creates a kind whose value is one of several texts, stored as its index. */
function placeIn<Text extends string>(texts: readonly Text[], stored: Kind<number>): Kind<Text> {
  return converted(
    stored,
    text => texts.indexOf(text),
    index => texts[index],
  )
}

const lineJoin = placeIn<LineShape['join']>(['round', 'bevel', 'miter'], byte)
const lineCap = placeIn<LineShape['cap']>(['butt', 'round', 'square'], byte)
/** Kind of a gradient. A linear one has an angle, the others have a focus. */
const shadeKind = placeIn<'linear' | PathShade['path']>(['linear', 'circle', 'rect', 'shape'], byte)
/** Part of the document whose beginning or end is marked. */
const mark = placeIn<RendererCommand>(
  [
    ...(['document', 'paragraph', 'line', 'shading', 'underline', 'strike', 'leader'] as const),
    ...(['paragraphBorder', 'table', 'tableRow', 'tableCell'] as const),
  ],
  int32,
)

/**
 * All commands of a stream. Lengths are in mm, font sizes in points, colours in the form of `packColor`. Alphas are
 * from 0 to 255, except in `brushTiles`. The codes 164, 165, 170, 207 and 208 are reserved.
 */
export const metafileCommands = {
  penColor: command(1, int32),
  penAlpha: command(2, byte),
  penWidth: command(3, double),
  penDash: command(4, list(double)),
  lineShape: command(7, lineJoin, lineCap, double),

  brushType: command(21, enumeration(BrushType, int32)),
  brushColor: command(22, int32),
  /**
   * Box, stops and kind of the gradient. Then follow the angle and whether it is scaled, which only linear gradients
   * use, and the box of the focus, which only the other kinds use.
   */
  brushGradient: command(23, ...box, list(gradientStop), shadeKind, double, bool, ...box),
  brushAlpha: command(24, byte),
  /**
   * Pattern, foreground colour and alpha, background colour and alpha, and the box whose corner is the origin of the
   * pattern.
   */
  brushPattern: command(25, enumeration(PresetPattern, int32), int32, byte, int32, byte, ...box),
  /** Transform of six numbers or none, picture, alpha from 0 to 1, both scales, both offsets, and both flips. */
  brushTiles: command(27, list(double), string, double, double, double, double, double, bool, bool),
  textureMode: command(28, enumeration(TextureMode)),
  /** Whether there is a shadow, its offset and blur on the page, its colour and its alpha. */
  shadow: command(29, bool, double, double, double, int32, byte),
  texturePath: command(32, string),

  fontName: command(41, string),
  fontSize: command(42, double),
  fontStyle: command(43, enumeration(FontStyle, int32)),

  text: command(80, string, double, double),
  /** Index of a glyph in the font file, its position, and its characters, for readers with a different font file. */
  glyph: command(83, int32, double, double, list(int32)),

  beginPath: command(91),
  moveTo: command(92, double, double),
  lineTo: command(94, double, double),
  curveTo: command(97, double, double, double, double, double, double),
  closePath: command(98),
  endPath: command(99),
  /** Combination of `PaintFlag` values. */
  paint: command(100, byte),

  image: command(111, string, ...box),
  beginClip: command(121),
  endClip: command(122, enumeration(ClipEnd)),
  transform: command(130, double, double, double, double, double, double),

  beginMark: command(160, mark),
  endMark: command(161, mark),
  documentStrings: command(163, documentStrings),
  /** Length in bytes of everything that follows the code, and the entries. */
  documentOutline: command(169, int32, list(outlineEntry)),

  pageWidth: command(200, double),
  pageHeight: command(201, double),
  pageStart: command(202),
  pageEnd: command(203),
}

export type CommandName = keyof typeof metafileCommands
export type CommandArgs<Name extends CommandName> =
  (typeof metafileCommands)[Name] extends MetafileCommand<infer Args> ? Args : never

/** Functions to call for the commands. Commands without a function are skipped. */
export type CommandHandlers = { [Name in CommandName]?: (...args: CommandArgs<Name>) => void }
