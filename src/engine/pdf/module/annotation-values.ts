/**
 * Reads and writes the values of annotations in PDF files (ISO 32000-1, 12.5). Values that can't be read count as
 * missing.
 */
import {
  hasUtf16BOM,
  PDFArray,
  PDFBool,
  type PDFContext,
  type PDFDict,
  PDFHexString,
  PDFName,
  PDFNumber,
  type PDFObject,
  type PDFPage,
  PDFString,
  pdfDocEncodingDecode,
} from '@cantoo/pdf-lib'
import type { ValueForm } from '../annotations/annotation-keys'
import { CPdfBorder, CPdfBorderEffect, type PdfRichTextSegment } from '../annotations/annotation-props'
import { defaultNoteIcon, noteIcons } from '../annotations/note-icons'
import { formatPdfDate, parsePdfDate } from '../annotations/pdf-dates'
import { PdfAlignment, PdfBorderEffect, PdfBorderStyle, PdfLineEnding } from './pdf-codes'
import type { PointRect } from './rendering-module'
import { readRichText, writeRichText } from './rich-text'
import { shownPart } from './shown-box'

/** The place in the file where a value is stored. */
interface ValuePlace {
  readonly context: PDFContext
  readonly dictionary: PDFDict
  /** Visible area of the page in the coordinate system of the file, where y points up. */
  readonly box: PointRect
}

interface FileForm {
  read(value: PDFObject, place: ValuePlace): unknown
  write(value: never, place: ValuePlace): PDFObject
}

export const isDictionary = (object: unknown): object is PDFDict =>
  typeof object === 'object' && object !== null && 'lookupMaybe' in object && 'entries' in object

/** Number of bytes that are decoded at once. The library fails on texts of more than about 100 KB. */
const decodedPart = 0x4000

export function asText(value: unknown): string | undefined {
  if (!(value instanceof PDFString || value instanceof PDFHexString)) return undefined
  const bytes = value.asBytes()
  if (hasUtf16BOM(bytes)) return new TextDecoder(bytes[0] === 0xfe ? 'utf-16be' : 'utf-16le').decode(bytes)
  let text = ''
  for (let start = 0; start < bytes.length; start += decodedPart)
    text += pdfDocEncodingDecode(bytes.subarray(start, start + decodedPart))
  return text
}

export function asName(value: unknown): string | undefined {
  return value instanceof PDFName ? value.decodeText() : undefined
}

export const asNumber = (value: unknown): number | undefined =>
  value instanceof PDFNumber && Number.isFinite(value.asNumber()) ? value.asNumber() : undefined

const sides = 4

/** Returns the numbers in an array, or undefined if `value` isn't an array of numbers. */
export function asNumbers(value: unknown): readonly number[] | undefined {
  if (!(value instanceof PDFArray)) return undefined
  const found = Array.from({ length: value.size() }, (_, index) => asNumber(value.lookup(index)))
  return found.every(number => number !== undefined) ? found : undefined
}

/** Returns the visible part of a page in the coordinates of the file, where y points up. */
export function shownBoxOf({ node }: PDFPage): PointRect {
  const boxOf = (name: string): PointRect | undefined => {
    const numbers = asNumbers(node.context.lookup(node.getInheritableAttribute(PDFName.of(name))))
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = numbers?.length === sides ? numbers : []
    if (x1 === x2 || y1 === y2) return undefined
    return { left: Math.min(x1, x2), top: Math.max(y1, y2), right: Math.max(x1, x2), bottom: Math.min(y1, y2) }
  }
  return shownPart(boxOf('MediaBox'), boxOf('CropBox'))
}

/** Converts points from the file, where y points up, to the unrotated page. With `direction` -1, converts them back. */
const turnPoints = (points: readonly number[], { left, top }: PointRect, direction: 1 | -1): readonly number[] =>
  points.map((value, index) => (index % 2 === 0 ? value - direction * left : top - value))

const pointsOf = (value: unknown, box: PointRect): readonly number[] | undefined => {
  const numbers = asNumbers(value)
  return numbers && turnPoints(numbers.slice(0, numbers.length & ~1), box, 1)
}

/**
 * Returns the left, upper, right and lower edge of a rectangle on the page, or undefined if `value` isn't a rectangle.
 */
export function rectOf(value: unknown, box: PointRect): readonly [number, number, number, number] | undefined {
  const points = pointsOf(value, box)
  if (points?.length !== sides) return undefined
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = points
  return [Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)]
}

export function rectToFile(context: PDFContext, rect: readonly number[], { left, top }: PointRect): PDFObject {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = rect
  return numberArray(context, [x1 + left, top - y2, x2 + left, top - y1])
}

/** Rounds to a thousandth of a point. No program needs more. */
const rounded = (value: number): number => Number(value.toFixed(3)) + 0

function numberArray(context: PDFContext, values: readonly number[]): PDFArray {
  const array = PDFArray.withContext(context)
  for (const value of values) array.push(PDFNumber.of(rounded(value)))
  return array
}

/**
 * Returns a text for the file. Plain characters have one byte each, because some programs can't read formatted text and
 * operators otherwise.
 */
export function fileText(text: string): PDFObject {
  if (!/^[\t\n\r -~]*$/.test(text)) return PDFHexString.fromText(text)
  return PDFHexString.of(Array.from(text, letter => letter.charCodeAt(0).toString(16).padStart(2, '0')).join(''))
}

const text: FileForm = { read: asText, write: (value: string) => fileText(value) }
const name: FileForm = { read: asName, write: (value: string) => PDFName.of(value) }
const number: FileForm = { read: asNumber, write: (value: number) => PDFNumber.of(rounded(value)) }

const endingNames = Object.keys(PdfLineEnding)
const endingNamed = (value: unknown): PdfLineEnding | undefined =>
  Object.entries(PdfLineEnding).find(([known]) => known === asName(value))?.[1]

/** Returns one of the line endings, or undefined if it is missing. Lines have two of them, callouts have one. */
const endingAt = (value: PDFObject, index: 0 | 1): PdfLineEnding | undefined =>
  value instanceof PDFArray ? endingNamed(value.lookup(index)) : index === 0 ? endingNamed(value) : undefined

const borderStyles: readonly (readonly [string, PdfBorderStyle])[] = [
  ['S', PdfBorderStyle.Solid],
  ['D', PdfBorderStyle.Dashed],
  ['B', PdfBorderStyle.Beveled],
  ['I', PdfBorderStyle.Inset],
  ['U', PdfBorderStyle.Underline],
]
/** Dashes of borders that don't define any, in points. */
const usualDashes = [3]

export const annotationForms: Readonly<Record<ValueForm, FileForm>> = {
  text,
  name,
  date: {
    read: value => parsePdfDate(asText(value) ?? ''),
    write: (value: number | string) => PDFString.of(formatPdfDate(value)),
  },
  number,
  length: number,
  numbers: { read: asNumbers, write: (values: readonly number[], { context }) => numberArray(context, values) },
  flag: { read: value => value === PDFBool.True, write: (value: boolean) => (value ? PDFBool.True : PDFBool.False) },
  points: {
    read: (value, { box }) => pointsOf(value, box),
    write: (points: readonly number[], { context, box }) => numberArray(context, turnPoints(points, box, -1)),
  },
  pointLists: {
    read(value, { box, dictionary }) {
      if (dictionary.get(PDFName.of('QuadPoints')) === undefined) {
        if (!(value instanceof PDFArray)) return undefined
        return Array.from({ length: value.size() }, (_, index) => pointsOf(value.lookup(index), box) ?? []).filter(
          ({ length }) => length > 0,
        )
      }
      const points = pointsOf(value, box) ?? []
      return Array.from({ length: Math.floor(points.length / quadLength) }, (_, index) =>
        inOrder(points.slice(index * quadLength, (index + 1) * quadLength)),
      )
    },
    write(lists: readonly (readonly number[])[], { context, box, dictionary }) {
      if (!isInk(dictionary)) return numberArray(context, turnPoints(lists.flat(), box, -1))
      const array = PDFArray.withContext(context)
      for (const list of lists) array.push(numberArray(context, turnPoints(list, box, -1)))
      return array
    },
  },
  // Distances in the order left, top, right, bottom.
  margins: {
    read(value) {
      const [left = 0, top = 0, right = 0, bottom = 0] = asNumbers(value) ?? []
      return [left, top, right, bottom]
    },
    write: (margins: readonly number[], { context }) => numberArray(context, margins),
  },
  border: {
    read(value) {
      if (!isDictionary(value)) return undefined
      const style = borderStyles.find(([known]) => known === asName(value.lookup(PDFName.of('S'))))?.[1]
      const width = asNumber(value.lookup(PDFName.of('W')))
      const dashes = asNumbers(value.lookup(PDFName.of('D'))) ?? usualDashes
      return new CPdfBorder({ style, width, dashes: style === PdfBorderStyle.Dashed ? dashes : undefined })
    },
    write({ style = PdfBorderStyle.Solid, width = 1, dashes }: Readonly<CPdfBorder>, { context }) {
      const S = PDFName.of(borderStyles.find(([, known]) => known === style)?.[0] ?? 'S')
      return context.obj({ S, W: rounded(width), ...(dashes && { D: numberArray(context, dashes) }) })
    },
  },
  borderEffect: {
    read(value) {
      if (!isDictionary(value)) return undefined
      const isCloudy = asName(value.lookup(PDFName.of('S'))) === 'C'
      const intensity = asNumber(value.lookup(PDFName.of('I')))
      return new CPdfBorderEffect({ style: isCloudy ? PdfBorderEffect.Cloudy : PdfBorderEffect.None, intensity })
    },
    write: ({ style, intensity = 0 }: Readonly<CPdfBorderEffect>, { context }) =>
      context.obj({ S: style === PdfBorderEffect.Cloudy ? 'C' : 'S', I: rounded(intensity) }),
  },
  richText: {
    read: value => readRichText(asText(value) ?? ''),
    write: (segments: readonly Readonly<PdfRichTextSegment>[]) => fileText(writeRichText(segments)),
  },
  noteIcon: {
    read(value) {
      const icon = noteIcons.findIndex(known => known === asName(value))
      return icon < 0 ? undefined : icon
    },
    write: (icon: number) => PDFName.of(noteIcons[icon] ?? noteIcons[defaultNoteIcon]!),
  },
  alignment: {
    read: value => Object.values(PdfAlignment).find(known => known === asNumber(value)),
    write: (value: number) => PDFNumber.of(value),
  },
  turn: number,
  ending: {
    read: value => endingAt(value, 0),
    write: (ending: number) => PDFName.of(endingNames[ending] ?? 'None'),
  },
  secondEnding: {
    read: value => endingAt(value, 1),
    // The first ending has already been written.
    write(ending: number, { context, dictionary }) {
      const first = dictionary.lookup(PDFName.of('LE'))
      return context.obj([
        first instanceof PDFName ? first : PDFName.of('None'),
        PDFName.of(endingNames[ending] ?? 'None'),
      ])
    },
  },
  captionPlace: {
    read: value => asName(value) === 'Top',
    write: (isAbove: boolean) => PDFName.of(isAbove ? 'Top' : 'Inline'),
  },
}

const quadLength = 8
const isInk = (dictionary: PDFDict): boolean => asName(dictionary.lookup(PDFName.of('Subtype'))) === 'Ink'

/**
 * Returns the corners of an area in the order upper left, upper right, lower left, lower right. The standard lists them
 * along the outline, but most programs write the upper two before the lower two. If the second edge runs back, the
 * corners are listed along the outline.
 */
function inOrder(quad: readonly number[]): readonly number[] {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad
  const isAround = (x2 - x1) * (x4 - x3) + (y2 - y1) * (y4 - y3) < 0
  const [upper, lower] = isAround
    ? [
        [x1, y1, x2, y2],
        [x4, y4, x3, y3],
      ]
    : [
        [x1, y1, x2, y2],
        [x3, y3, x4, y4],
      ]
  // Some programs begin with the lower edge. In horizontal text, this is the edge further down.
  const isUpsideDown = y1 === y2 && x2 > x1 && upper![1]! > lower![1]!
  return isUpsideDown ? [...lower!, ...upper!] : [...upper!, ...lower!]
}
