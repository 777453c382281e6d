/**
 * Creates pictures for form fields that the library leaves to other programs to draw: those with characters that are
 * missing in their font, and all changed fields if the form asks for it. Many programs can't do that, and show an empty
 * field or drop letters. So a stamp with the text is added to the file, and its picture is then moved to the field,
 * which remains a form field.
 */

import type { PDFDocumentProxy } from 'pdfjs-dist'
import { readFields } from './form-fields'
import {
  type AnnotationRecord,
  createStamp,
  drawLines,
  drawUpright,
  LINE_HEIGHT,
  type StampRecord,
} from './text-to-stamp'

/** The properties of a form field that are needed here, as reported by the library. */
export interface Field {
  id: string
  pageIndex: number
  rect: number[]
  rotation: number
  defaultAppearanceData?: { fontSize: number; fontColor: Iterable<number> }
  /** 0 for left, 1 for centre, 2 for right. */
  textAlignment?: number | null
  multiLine?: boolean
  password?: boolean
  /** Options of a list. The value is the export value of one of them. */
  options?: readonly { exportValue: string; displayValue: string }[]
  backgroundColor?: Iterable<number> | null
  borderColor?: Iterable<number> | null
}

const DEFAULT_FONT_SIZE = 12
const PADDING = 2
/** Whether a value is a text with characters above U+00FF. All other characters are in every font of a form. */
const hasRareCharacters = (value: unknown): value is string => typeof value === 'string' && /[^\0-\xff]/.test(value)

const textOf = (entry: object | undefined): unknown => entry && Reflect.get(entry, 'value')
const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== ''

/** Entry with which a form asks other programs to draw its fields again. They then ignore the pictures in the file. */
const DRAWING_WISH = '/NeedAppearances true'
/** Returns a file as text in which each byte is one character. */
const asText = (file: Uint8Array): string => new TextDecoder('latin1').decode(file)

/** The fields of a form that need pictures for other programs. */
export interface FieldsToDraw {
  fields: readonly Field[]
  /** Ids of all fields with a visible value, or undefined if the form doesn't ask other programs to draw its fields. */
  filled?: readonly string[]
}

/** Returns the changed fields that the library won't draw when it saves the document. */
export async function findFieldsToDraw(document: PDFDocumentProxy): Promise<FieldsToDraw> {
  const texts = [...document.annotationStorage].filter(([, entry]) => isFilled(textOf(entry)))
  if (texts.length === 0) return { fields: [] }
  const isWished = asText(await document.getData()).includes(DRAWING_WISH)
  const drawn = isWished ? texts : texts.filter(([, entry]) => hasRareCharacters(textOf(entry)))
  const ids = new Set(drawn.map(([id]) => String(id)))
  if (ids.size === 0) return { fields: [] }
  const objects = await readFields(document)
  const shown = objects.filter(({ type, value }) => /^(text|combobox|listbox)$/.test(type) && isFilled(value))
  const pageIndexes = new Set(objects.filter(({ id }) => ids.has(id)).map(({ page }) => page))
  const fields = await Promise.all(
    Array.from(pageIndexes, async pageIndex => {
      const annotations: Field[] = await (await document.getPage(pageIndex + 1)).getAnnotations()
      return annotations.map(annotation => ({ ...annotation, pageIndex }))
    }),
  )
  return {
    fields: fields.flat().filter(({ id, password }) => ids.has(id) && !password),
    ...(isWished && { filled: [...new Set([...shown.map(({ id }) => id), ...ids])] }),
  }
}

/** Creates a stamp with the text of a field. Returns undefined if the field has been emptied. */
export function createFieldStamp(field: Field, entry: AnnotationRecord | undefined): StampRecord | undefined {
  const value = textOf(entry)
  if (!isFilled(value)) return undefined
  const text = field.options?.find(({ exportValue }) => exportValue === value)?.displayValue ?? value
  const picture = drawUpright(field, (context, width, height) => drawField(context, field, text, [width, height]))
  return createStamp(field, `field ${field.id}`, picture)
}

function drawField(
  context: OffscreenCanvasRenderingContext2D,
  field: Field,
  text: string,
  [width, height]: readonly [number, number],
): void {
  const colorOf = (color: Iterable<number>) => `rgb(${[...color].join()})`
  if (field.backgroundColor) {
    context.fillStyle = colorOf(field.backgroundColor)
    context.fillRect(0, 0, width, height)
  }
  if (field.borderColor) {
    context.strokeStyle = colorOf(field.borderColor)
    context.strokeRect(0.5, 0.5, width - 1, height - 1)
  }
  const { fontSize: fieldFontSize = 0, fontColor = [0, 0, 0] } = field.defaultAppearanceData ?? {}
  const fontSize = Math.min(fieldFontSize || DEFAULT_FONT_SIZE, height / LINE_HEIGHT)
  context.fillStyle = colorOf(fontColor)
  context.font = `${fontSize}px sans-serif`
  const alignment = field.textAlignment ?? 0
  context.textAlign = (['left', 'center', 'right'] as const)[alignment] ?? 'left'
  const maxWidth = width - 2 * PADDING
  drawLines(context, {
    lines: field.multiLine ? text.split('\n').flatMap(line => wrapLine(context, line, maxWidth)) : [text],
    fontSize,
    top: field.multiLine ? PADDING : (height - fontSize * LINE_HEIGHT) / 2,
    left: PADDING + (alignment * maxWidth) / 2,
    maxWidth,
  })
}

/** Breaks a line at the last space that fits, or at any character if there is no space. */
function wrapLine(context: OffscreenCanvasRenderingContext2D, line: string, maxWidth: number): string[] {
  const lines: string[] = []
  let rest = Array.from(line)
  while (rest.length > 1 && context.measureText(rest.join('')).width > maxWidth) {
    let end = rest.length - 1
    while (end > 1 && context.measureText(rest.slice(0, end).join('')).width > maxWidth) end--
    const blank = rest.lastIndexOf(' ', end)
    if (blank > 0) end = blank + 1
    lines.push(rest.slice(0, end).join(''))
    rest = rest.slice(end)
  }
  return [...lines, rest.join('')]
}

/**
 * Moves the pictures of stamps to the fields below them, and removes the stamps from the pages. The file is changed in
 * place and keeps its length, so that the positions in its tables stay correct.
 */
export function moveStampsIntoFields(file: Uint8Array, { fields, filled }: FieldsToDraw): void {
  if (fields.length === 0) return
  // The part that the library has added begins after the second to last end mark.
  const whole = asText(file)
  const start = whole.lastIndexOf(END_MARK, whole.lastIndexOf(END_MARK) - 1)
  const added = whole.slice(start)
  const overwrite = (at: number, old: string, replacement: string) =>
    new TextEncoder().encodeInto(replacement.padEnd(old.length), file.subarray(start + at, start + at + old.length))

  const stamps = [...added.matchAll(STAMP)]
  for (const { id, rect } of fields) {
    const stamp = stamps.find(([, , corners = '']) => corners.split(' ').every((side, i) => isSame(side, rect[i])))
    const [, number, generation] = /^(\d+)R(\d*)$/.exec(id) ?? []
    const field = new RegExp(`(?<=\\n)${number} ${generation || 0} obj\\n[^]*?endobj`).exec(added)
    // The entry with the date of the change is overwritten, because nothing needs it. In protected files, the date can
    // be any sequence of bytes.
    const date = /\/M \((\\[^]|[^\\)])*\)/.exec(field?.[0] ?? '')
    if (!stamp || !field || !date) continue
    const [, stampNumber, , picture] = stamp
    if (!field[0].includes('/AP ')) overwrite(field.index + date.index, date[0], `/AP<</N ${picture}>>`)
    for (const reference of added.matchAll(new RegExp(`(?<=[[ ])${stampNumber} 0 R(?=[\\] ])`, 'g')))
      overwrite(reference.index, reference[0], '')
  }
  // The library adds this entry for fields that it hasn't drawn.
  if (!filled) {
    const wish = added.indexOf(DRAWING_WISH)
    if (wish >= 0) overwrite(wish, DRAWING_WISH, '')
  } else if (!whole.includes(SIGNED_PART) && haveAllPictures(asText(file), filled)) {
    for (const { index } of whole.matchAll(new RegExp(DRAWING_WISH, 'g'))) overwrite(index - start, DRAWING_WISH, '')
  }
}

/** Entry of a signature with the part of the file that must not change. */
const SIGNED_PART = '/ByteRange'

/** Whether all fields with these ids have pictures. Objects in compressed parts of the file count as having none. */
function haveAllPictures(file: string, ids: readonly string[]): boolean {
  const starts = new Map(
    Array.from(file.matchAll(/(?<!\d)(\d+) \d+ obj\b/g), ({ 1: number = '', index }) => [number, index]),
  )
  return ids.every(id => {
    const start = starts.get(/^\d+/.exec(id)?.[0] ?? '')
    return start !== undefined && file.slice(start, file.indexOf('endobj', start)).includes('/AP')
  })
}

const END_MARK = '%%EOF'
/** Matches a stamp, with its object number, its corners and the reference to its picture. */
const STAMP = /(\d+) 0 obj\n<< \/Type \/Annot \/Subtype \/Stamp [^]*?\/Rect \[(.*?)\][^]*?\/N (\d+ 0 R)[^]*?endobj/g

const isSame = (written: string, side: number | undefined) => Math.abs(Number(written) - (side ?? NaN)) < 0.01
