/**
 * Creates pictures for form fields with characters that are missing in their font. The library would only write the
 * text and leave the drawing to other programs. Many can't do that, and show an empty field. So a stamp with the text
 * is added to the file, and its picture is then moved to the field, which remains a form field.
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
  backgroundColor?: Iterable<number> | null
  borderColor?: Iterable<number> | null
}

const DEFAULT_FONT_SIZE = 12
const PADDING = 2
/** Whether a value is a text with characters above U+00FF. All other characters are in every font of a form. */
const hasRareCharacters = (value: unknown): value is string => typeof value === 'string' && /[^\0-\xff]/.test(value)

const textOf = (entry: object | undefined): unknown => entry && Reflect.get(entry, 'value')

/** Returns the filled fields whose font may not contain all characters of their text. */
export async function findFieldsToDraw(document: PDFDocumentProxy): Promise<Field[]> {
  const storage = document.annotationStorage
  const ids = new Set([...storage].filter(([, entry]) => hasRareCharacters(textOf(entry))).map(([id]) => String(id)))
  if (ids.size === 0) return []
  const objects = await readFields(document)
  const pageIndexes = new Set(objects.filter(({ id }) => ids.has(id)).map(({ page }) => page))
  const fields = await Promise.all(
    Array.from(pageIndexes, async pageIndex => {
      const annotations: Field[] = await (await document.getPage(pageIndex + 1)).getAnnotations()
      return annotations.map(annotation => ({ ...annotation, pageIndex }))
    }),
  )
  return fields.flat().filter(({ id, password }) => ids.has(id) && !password)
}

/** Creates a stamp with the text of a field. Returns undefined if the field no longer contains rare characters. */
export function createFieldStamp(field: Field, entry: AnnotationRecord | undefined): StampRecord | undefined {
  const text = textOf(entry)
  if (!hasRareCharacters(text)) return undefined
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
  const { fontSize: wanted = 0, fontColor = [0, 0, 0] } = field.defaultAppearanceData ?? {}
  const fontSize = Math.min(wanted || DEFAULT_FONT_SIZE, height / LINE_HEIGHT)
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
export function moveStampsIntoFields(file: Uint8Array, fields: readonly Field[]): void {
  if (fields.length === 0) return
  // Each byte becomes one character. The part that the library has added begins after the second to last end mark.
  const whole = new TextDecoder('latin1').decode(file)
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
  // The library adds this entry for fields that it hasn't drawn. It would make other programs discard the pictures.
  const wish = /\/NeedAppearances true/.exec(added)
  if (wish && !whole.slice(0, start).includes(wish[0])) overwrite(wish.index, wish[0], '')
}

const END_MARK = '%%EOF'
/** Matches a stamp, with its object number, its corners and the reference to its picture. */
const STAMP = /(\d+) 0 obj\n<< \/Type \/Annot \/Subtype \/Stamp [^]*?\/Rect \[(.*?)\][^]*?\/N (\d+ 0 R)[^]*?endobj/g

const isSame = (written: string, side: number | undefined) => Math.abs(Number(written) - (side ?? NaN)) < 0.01
