/*
 * Converts paragraphs and the items in them to JSON and back. Writing goes from the paragraph
 * through its items into containers such as hyperlinks, fields and content controls, whose content
 * is written in the same way, while runs, equations, notes and marks are passed on to their own
 * formats. Reading follows the same path by the `type` of each item and drops what it can't read.
 * The last item of a paragraph is its end run, which is kept apart as `endContent`. Notes have to
 * be read before the content that refers to them.
 */
import { createGuid } from '../../base/guid'
import type { PlainObject } from '../../base/records/records'
import { CInlineContentControl } from '../../../word/controls/inline-control'
import { CEquation } from '../../../word/math/equation'
import { CSectionProps } from '../../../word/sections/section-props'
import { CHyperlinkContainer } from '../../../word/text/containers/hyperlink-container'
import { CSimpleField, getSimpleFieldInstruction } from '../../../word/text/containers/simple-field'
import { isTextRun } from '../../../word/text/cursor/content-pos'
import type { ParagraphItem } from '../../../word/text/item-contract'
import { correctContent } from '../../../word/text/paragraph/content-correction'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { endRunOf } from '../../../word/text/paragraph/paragraph-content'
import { isObject, asList, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { readControlSettings, writeControlSettings } from './control'
import { readEquation, writeEquation } from './equation'
import { readReview, writeReview } from './shared-formats'
import { writeMark } from './marks'
import { readNotes, writeNotesOf } from './notes'
import type { ReadContext, WriteContext } from './text-context'
import { readParagraphProps, readRunProps, writeParagraphProps, writeRunProps } from './run-and-paragraph-props'
import { readElements, readRun, writeElements, writeRun } from './run-content'
import { readSectPr, writeSectPr } from './section'

export function writeParagraphIn(writer: CJsonWriter, paragraph: CParagraph, context: WriteContext): PlainObject {
  const { pr, markPr, content, reviewInfo, sectPr: section } = paragraph
  // The elements of the end run are written here, and `slice(0, -1)` below leaves that run out of
  // the content, so that they aren't written twice.
  const marks = writeElements(writer, endRunOf(paragraph)?.elements ?? [], context)
  return {
    pPr: writeParagraphProps(writer, pr),
    rPr: writeRunProps(writer, markPr),
    ...writeReview(reviewInfo),
    notes: writeNotesOf(writer, paragraph, context),
    content: writeItems(writer, content.slice(0, -1), context),
    // Marks directly before the paragraph mark, which are moved together with it.
    endContent: marks.length > 0 ? marks : undefined,
    sectPr: context.isWhole && section instanceof CSectionProps ? writeSectPr(writer, section, context) : undefined,
    type: 'paragraph',
  }
}

function writeItems(
  writer: CJsonWriter,
  items: readonly ParagraphItem[],
  context: WriteContext,
): readonly PlainObject[] {
  // Items that `writeItem` doesn't write leave no gap in the list.
  return items.map(item => writeItem(writer, item, context)).filter(item => item !== undefined)
}

/** Writes an item of a paragraph. Returns undefined for an empty run, and for a mark whose other end isn't written. */
export function writeItem(writer: CJsonWriter, item: ParagraphItem, context: WriteContext): PlainObject | undefined {
  if (isTextRun(item)) return writeRun(writer, item, context)
  if (item instanceof CHyperlinkContainer) {
    const { address, anchor, tooltip } = item
    return { address, anchor, tooltip, content: writeItems(writer, item.content, context), type: 'hyperlink' }
  }
  if (item instanceof CSimpleField) {
    const instr = getSimpleFieldInstruction(item)
    return { instr, content: writeItems(writer, item.content, context), type: 'fldSimple' }
  }
  if (item instanceof CInlineContentControl) {
    const sdtPr = writeControlSettings(writer, item.settings)
    // If the control was around a whole paragraph or cell, `place` says so, and it is saved there again.
    return { sdtPr, place: item.place, content: writeItems(writer, item.content, context), type: 'inlineLvlSdt' }
  }
  if (item instanceof CEquation) return writeEquation(writer, item)
  // Whatever is left is written only if the context counts it among the marks of this text.
  // `writeMark` returns undefined if it isn't a mark after all.
  return context.marks.has(item) ? writeMark(item) : undefined
}

/** Reads a paragraph, which isn't part of a text yet. */
export function readParagraphIn(reader: CJsonReader, plain: Readonly<PlainObject>, context: ReadContext): CParagraph {
  // The container creates the paragraph, so missing properties leave those of a new paragraph in
  // place.
  const paragraph = context.container.createParagraph()
  const endRun = endRunOf(paragraph)
  paragraph.pr = readParagraphProps(reader, plain.pPr) ?? paragraph.pr
  paragraph.markPr = readRunProps(reader, plain.rPr) ?? paragraph.markPr
  // The end run gets the same properties as the paragraph mark, so this has to follow the reading
  // of `rPr`. The elements are put in at position 0, which is before those that the new end run
  // already has.
  if (endRun) {
    endRun.pr = paragraph.markPr
    endRun.reviewInfo = readReview(plain) ?? endRun.reviewInfo
    endRun.putIn(0, readElements(reader, plain.endContent, context))
  }
  // A reference is dropped if its note isn't known yet, so the notes come before the content.
  readNotes(reader, plain.notes, context)
  const items = readItems(reader, plain.content, context)
  if (items.length > 0) {
    paragraph.fill(items)
    // Paragraphs that consist only of text runs need no correction. With `keepsEmpty`, empty items
    // are kept while the content is corrected.
    if (!items.every(isTextRun)) correctContent(paragraph, 0, paragraph.content.length - 1, { keepsEmpty: true })
  }
  // Section properties are read only if the reader has a text document.
  if (isObject(plain.sectPr) && reader.document) paragraph.sectPr = readSectPr(reader, plain.sectPr, context)
  return paragraph
}

/** Reads the items of a paragraph or of a container in it. They aren't part of a text yet. */
export function readItems(reader: CJsonReader, plain: unknown, context: ReadContext): readonly ParagraphItem[] {
  return asList(plain).flatMap(item => (isObject(item) ? (readItem(reader, item, context) ?? []) : []))
}

/**
 * Reads the content of a container. `fillText` may return nothing, and the container is then
 * filled with an empty list.
 */
function readInner(
  reader: CJsonReader,
  { content }: Readonly<PlainObject>,
  context: ReadContext,
): readonly ParagraphItem[] {
  return reader.fillText(() => readItems(reader, content, context)) ?? []
}

/**
 * Counterpart of `writeItem`. Types that aren't listed are left to the marks of the context.
 */
function readItem(reader: CJsonReader, plain: Readonly<PlainObject>, context: ReadContext): ParagraphItem | undefined {
  switch (plain.type) {
    case 'run':
      return readRun(reader, plain, context)
    case 'hyperlink':
      return new CHyperlinkContainer({
        address: asText(plain.address),
        anchor: asText(plain.anchor),
        tooltip: asText(plain.tooltip),
      }).fill(readInner(reader, plain, context))
    case 'fldSimple': {
      const field = new CSimpleField(asText(plain.instr) ?? '')
      // Only the first argument, the keyword, is kept, and a new id in braces follows it. A field
      // with the arguments "slidenum" and an old id therefore keeps "slidenum" and gets another id
      // each time it is read. Switches are dropped.
      if (context.container.presentation) {
        // In presentations, the instruction of a field is a keyword with a unique id.
        field.args = [...field.args.slice(0, 1), `{${createGuid()}}`]
        field.switches = []
      }
      return field.fill(readInner(reader, plain, context))
    }
    case 'inlineLvlSdt': {
      const control = new CInlineContentControl(readControlSettings(reader, plain.sdtPr))
      // Only the two known places are accepted. Any other value gives undefined, which stands for
      // a control within the text.
      control.place = (['block', 'cell'] as const).find(name => name === plain.place)
      return control.fill(readInner(reader, plain, context))
    }
    case 'oMath':
      // Equations need no context, since they consist only of their own runs and objects.
      return readEquation(reader, plain)
    default:
      return context.marks.read(plain)
  }
}
