import { Blob, Buffer, Direction, DrawFuncs, Face, Feature, Font, FontFuncs, shape } from 'harfbuzzjs'
import { lazy } from '../../base/lazy'
import type { ShapingOptions } from '../font-types'
import { OutlineVerb, type GlyphOutline } from './glyph-outline'
import { readKernTable } from './kern-table'

// This is the only module that uses the font library. Lengths are in font units, and y grows upwards.

/**
 * Bytes of one font file, stored once in the memory of the font library. The memory is released some time after the
 * data and its faces are no longer referenced.
 */
export class FontData {
  /** Data for this module only. Undefined if the bytes aren't a complete font. */
  readonly blob: Blob | undefined
  readonly faces: readonly (FaceTables | undefined)[]

  constructor(bytes: Uint8Array) {
    this.faces = readFaceTables(bytes)
    this.blob = this.faces.some(face => face) ? new Blob(bytes) : undefined
  }
}

/** Positioned glyph of a shaped text. */
export interface ShapedGlyph {
  readonly glyph: number
  /** Index of the first code point in the cluster that the glyph belongs to. */
  readonly cluster: number
  readonly advance: number
  readonly offsetX: number
  readonly offsetY: number
}

/** Face of a font file, without a size. It is shared by all sizes, resolutions and renderers. */
export class ModuleFace {
  readonly unitsPerEm: number
  private readonly face: Face
  private readonly font: Font
  private readonly tables: FaceTables
  /** Whether the kerning of the file is defined by an OpenType feature. */
  private readonly kernsByFeature = lazy(() => this.face.getTableFeatureTags('GPOS').includes('kern'))
  /**
   * Returns a function that finds the kerning of two glyphs in the older "kern" table. Returns undefined if a feature
   * defines the kerning or there is no such table.
   */
  private readonly oldKerning = lazy(() => {
    const table = this.kernsByFeature() ? undefined : this.table('kern')
    return table && readKernTable(table)
  })
  private readonly pairs = new Map<number, number>()
  private pairFont: Font | undefined

  private constructor(face: Face, tables: FaceTables) {
    this.face = face
    this.tables = tables
    this.font = new Font(face)
    this.unitsPerEm = face.upem
  }

  /** Opens a face of a font file. Returns undefined if the data isn't a font, or has no face with this index. */
  static open({ blob, faces }: FontData, faceIndex = 0): ModuleFace | undefined {
    const tables = faces[faceIndex]
    return blob && tables && new ModuleFace(new Face(blob, faceIndex), tables)
  }

  /**
   * Returns one of the file's tables that are kept in `FaceTables`, or undefined if the file lacks it. The library
   * isn't asked, because it would then never release the file.
   */
  table(tag: string): Uint8Array | undefined {
    return this.tables.get(tag)
  }

  /** Returns the English name of the family, as given in the file. */
  familyName(): string {
    return this.face.getName(FamilyNameId, 'en')
  }

  /** Returns the index of the glyph for a character, or 0 if the face has none. */
  glyphIndex(codePoint: number): number {
    return this.font.nominalGlyph(codePoint) ?? 0
  }

  advance(glyph: number): number {
    return this.font.glyphHAdvance(glyph)
  }

  outline(glyph: number): GlyphOutline {
    verbs.length = 0
    points.length = 0
    this.font.drawGlyph(glyph, outlineRecorder, undefined)
    return { verbs: Uint8Array.from(verbs), points: Float32Array.from(points) }
  }

  /** Returns the change of the distance between two neighbouring glyphs. It is negative if they are closer together. */
  kerning(left: number, right: number): number {
    if (!this.kernsByFeature()) return this.oldKerning()?.(left, right) ?? 0
    const key = left * 0x10000 + right
    let value = this.pairs.get(key)
    if (value === undefined) {
      value = this.measurePair(left, right)
      this.pairs.set(key, value)
    }
    return value
  }

  /** Shapes a run of one script. The glyphs are returned from left to right, regardless of the direction. */
  shape(codePoints: readonly number[], options: ShapingOptions): ShapedGlyph[] {
    const glyphs = shapeWith(this.font, codePoints, options)
    if (!options.features?.kern || !this.oldKerning()) return glyphs
    return glyphs.map((item, i) => {
      const next = glyphs[i + 1]
      return next ? { ...item, advance: item.advance + this.kerning(item.glyph, next.glyph) } : item
    })
  }

  /**
   * Measures the kerning of two glyphs. The library only supports this for characters, so a special font maps private
   * characters to glyph indexes.
   */
  private measurePair(left: number, right: number): number {
    if (!this.pairFont) {
      this.pairFont = this.font.subFont()
      this.pairFont.setFuncs(glyphsByPrivateCharacter())
    }
    const pair = [FirstPrivateCharacter + left, FirstPrivateCharacter + right]
    const width = (kern: boolean) => shapeWith(this.pairFont!, pair, { script: 'Latn', features: { kern } })[0]!.advance
    return width(true) - width(false)
  }
}

const FamilyNameId = 1
const FirstPrivateCharacter = 0xf0000

const glyphsByPrivateCharacter = lazy(() => {
  const functions = new FontFuncs()
  functions.setNominalGlyphFunc((_font, character) => character - FirstPrivateCharacter)
  return functions
})

const buffer = new Buffer()

function shapeWith(font: Font, codePoints: readonly number[], options: ShapingOptions): ShapedGlyph[] {
  buffer.clearContents()
  buffer.addCodePoints([...codePoints])
  if (options.direction) buffer.setDirection(options.direction === 'rtl' ? Direction.RTL : Direction.LTR)
  if (options.script) buffer.setScript(options.script)
  if (options.language) buffer.setLanguage(options.language)
  buffer.guessSegmentProperties()
  shape(font, buffer, featureList(options.features))
  const positions = buffer.getGlyphPositions()
  return buffer.getGlyphInfos().map(({ codepoint: glyph, cluster }, i) => {
    const { xAdvance: advance, xOffset: offsetX, yOffset: offsetY } = positions[i]!
    return { glyph, cluster, advance, offsetX, offsetY }
  })
}

function featureList(features: ShapingOptions['features'] = {}): Feature[] {
  return Object.entries(features).map(([tag, on]) => new Feature(tag, on ? 1 : 0))
}

// Outline that is being read. The library passes it step by step.
const verbs: number[] = []
const points: number[] = []

const outlineRecorder = new DrawFuncs()
outlineRecorder.setMoveToFunc((x, y) => {
  verbs.push(OutlineVerb.Move)
  points.push(x, y)
})
outlineRecorder.setLineToFunc((x, y) => {
  verbs.push(OutlineVerb.Line)
  points.push(x, y)
})
outlineRecorder.setQuadraticToFunc((controlX, controlY, x, y) => {
  verbs.push(OutlineVerb.Quadratic)
  points.push(controlX, controlY, x, y)
})
outlineRecorder.setCubicToFunc((control1X, control1Y, control2X, control2Y, x, y) => {
  verbs.push(OutlineVerb.Cubic)
  points.push(control1X, control1Y, control2X, control2Y, x, y)
})
outlineRecorder.setClosePathFunc(() => verbs.push(OutlineVerb.Close))

/** Copies of the tables of one face that are read here, by tag. */
type FaceTables = ReadonlyMap<string, Uint8Array>

const collectionTag = 'ttcf'
const mostFaces = 1000
const headerBytes = 12
const entryBytes = 16

/** Tables that every font must have, with their minimum length in bytes. */
const neededTables = [
  ['head', 54],
  ['hhea', 36],
  ['maxp', 6],
  ['hmtx', 0],
] as const
const outlineTables = ['glyf', 'CFF ', 'CFF2']
const readTables = ['hhea', 'OS/2', 'kern', 'MATH']

/**
 * Returns the tables for each face of a font file. A face is undefined if it can't be drawn, because the file is cut
 * off or isn't a font.
 */
function readFaceTables(bytes: Uint8Array): readonly (FaceTables | undefined)[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (view.byteLength < headerBytes) return []
  if (tagAt(view, 0) !== collectionTag) return [readFace(bytes, view, 0)]
  const count = Math.min(view.getUint32(8), mostFaces, Math.floor((view.byteLength - headerBytes) / 4))
  return Array.from({ length: count }, (_, face) => readFace(bytes, view, view.getUint32(headerBytes + 4 * face)))
}

function readFace(bytes: Uint8Array, view: DataView, start: number): FaceTables | undefined {
  if (start + headerBytes > view.byteLength) return undefined
  const lengths = new Map<string, number>()
  const tables = new Map<string, Uint8Array>()
  for (let count = view.getUint16(start + 4), entry = start + headerBytes; count > 0; count--, entry += entryBytes) {
    if (entry + entryBytes > view.byteLength) return undefined
    const tag = tagAt(view, entry)
    const offset = view.getUint32(entry + 8)
    const length = view.getUint32(entry + 12)
    // A table beyond the end of the file is ignored. For example, the signature at the end may have been removed.
    if (offset + length > view.byteLength) continue
    lengths.set(tag, length)
    if (readTables.includes(tag)) tables.set(tag, bytes.slice(offset, offset + length))
  }
  const isWhole =
    neededTables.every(([tag, least]) => (lengths.get(tag) ?? -1) >= least) &&
    outlineTables.some(tag => (lengths.get(tag) ?? 0) > 0)
  return isWhole ? tables : undefined
}

function tagAt(view: DataView, at: number): string {
  return String.fromCharCode(...[0, 1, 2, 3].map(index => view.getUint8(at + index)))
}
