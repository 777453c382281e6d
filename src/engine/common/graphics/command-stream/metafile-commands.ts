/** What a stream of printing commands consists of: `DocumentRenderer` writes it and `StreamPlayer` reads it, both by this table. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { PresetPattern } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, byte, converted, double, enumeration, int32, Kind, list, string } from '../../base/records/records'
import { FontStyle } from '../../libfont/font-types'
import type { FillColor, GradientStop, LineShape, PathShade, RendererCommand } from '../renderer-base'

/** One byte with the code, then the arguments, each in the form of its kind. */
export interface MetafileCommand<Args extends readonly unknown[]> {
  readonly code: number
  write(stream: MemoryStream, ...args: Args): void
  /** Undefined when an argument is none of its kind. The code has been read. */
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

/** red + green × 256 + blue × 65,536. */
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

/** A place in the text that a list of contents leads to; the point is in mm on its page, which is counted from 0. */
export interface OutlineEntry {
  readonly level: number
  readonly page: number
  readonly x: number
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
/** What a printed document says of itself. */
export type DocumentStrings = { readonly [Name in (typeof documentStringNames)[number]]?: string | undefined }

/** A mask that tells which ones are there, then those. */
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
/** How a texture brush covers what is filled. */
export const TextureMode = { Stretch: 0, Tile: 1 } as const
export type TextureMode = (typeof TextureMode)[keyof typeof TextureMode]
/** Bits of `paint`. */
export const PaintFlag = { Stroke: 1, Fill: 2 } as const
/** What `endClip` does. */
export const ClipEnd = { Clip: 0, AllOff: 1 } as const

/** One of a few texts, stored as its place among them. */
function placeIn<Text extends string>(texts: readonly Text[], stored: Kind<number>): Kind<Text> {
  return converted(
    stored,
    text => texts.indexOf(text),
    place => texts[place],
  )
}

const lineJoin = placeIn<LineShape['join']>(['round', 'bevel', 'miter'], byte)
const lineCap = placeIn<LineShape['cap']>(['butt', 'round', 'square'], byte)
/** The first kind has an angle, the others have a focus. */
const shadeKind = placeIn<'linear' | PathShade['path']>(['linear', 'circle', 'rect', 'shape'], byte)
/** A part of the document that begins or ends. */
const mark = placeIn<RendererCommand>(
  [
    ...(['document', 'paragraph', 'line', 'shading', 'underline', 'strike', 'leader'] as const),
    ...(['paragraphBorder', 'table', 'tableRow', 'tableCell'] as const),
  ],
  int32,
)

/**
 * Lengths are in mm, font sizes in points, colours as `packColor` gives them; alphas run from 0 to 255. The codes 164, 165,
 * 170, 207 and 208 are reserved.
 */
export const metafileCommands = {
  penColor: command(1, int32),
  penAlpha: command(2, byte),
  penWidth: command(3, double),
  penDash: command(4, list(double)),
  lineShape: command(7, lineJoin, lineCap, double),

  brushType: command(21, enumeration(BrushType, int32)),
  brushColor: command(22, int32),
  /** The box and the stops; the kind of shade; for a linear one its angle and whether that is scaled, for others the box of the focus. */
  brushGradient: command(23, ...box, list(gradientStop), shadeKind, double, bool, ...box),
  brushAlpha: command(24, byte),
  /** The pattern, the colours in front and behind with their alphas, and the box from whose corner it is counted. */
  brushPattern: command(25, enumeration(PresetPattern, int32), int32, byte, int32, byte, ...box),
  /** A transform of six numbers or none, the picture, an alpha from 0 to 1, both scales, both offsets, and both flips. */
  brushTiles: command(27, list(double), string, double, double, double, double, double, bool, bool),
  textureMode: command(28, enumeration(TextureMode)),
  /** Whether there is one, its offset and blur on the page, its colour and alpha. */
  shadow: command(29, bool, double, double, double, int32, byte),
  texturePath: command(32, string),

  fontName: command(41, string),
  fontSize: command(42, double),
  fontStyle: command(43, enumeration(FontStyle, int32)),

  text: command(80, string, double, double),
  /** A glyph of the font's file, its pen, and the characters that it stands for, for those who have another file. */
  glyph: command(83, int32, double, double, list(int32)),

  beginPath: command(91),
  moveTo: command(92, double, double),
  lineTo: command(94, double, double),
  curveTo: command(97, double, double, double, double, double, double),
  closePath: command(98),
  endPath: command(99),
  /** A sum of `PaintFlag` values. */
  paint: command(100, byte),

  image: command(111, string, ...box),
  beginClip: command(121),
  endClip: command(122, enumeration(ClipEnd)),
  transform: command(130, double, double, double, double, double, double),

  beginMark: command(160, mark),
  endMark: command(161, mark),
  documentStrings: command(163, documentStrings),
  /** In front of the entries stands the length of all that follows the code. */
  documentOutline: command(169, int32, list(outlineEntry)),

  pageWidth: command(200, double),
  pageHeight: command(201, double),
  pageStart: command(202),
  pageEnd: command(203),
}

export type CommandName = keyof typeof metafileCommands
export type CommandArgs<Name extends CommandName> =
  (typeof metafileCommands)[Name] extends MetafileCommand<infer Args> ? Args : never

/** What to do for each command; the others are passed over. */
export type CommandHandlers = { [Name in CommandName]?: (...args: CommandArgs<Name>) => void }
