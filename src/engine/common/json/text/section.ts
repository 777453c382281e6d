/*
 * Writes a section with its headers and footers to JSON and reads it back. The settings go through
 * their table, while the headers and footers are handled slot by slot, with their content passed
 * to the text functions of the context. The writer and the reader both remember the parts they
 * have met, so the content of a part is written once and found again by its id.
 */
import type { PlainObject } from '../../base/records/records'
import { CHeaderFooterPart } from '../../../word/sections/header-footer-part'
import {
  CSectionProps,
  headerFooterSides,
  headerFooterSlots,
  type HeaderFooterSide,
  type HeaderFooterSlots,
} from '../../../word/sections/section-props'
import { isObject, asText } from '../json-forms'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import type { ReadContext, WriteContext } from './text-context'
import { sectionSettings } from './section-props'

/** Writes a section. Its break, headers, footers and page numbers are written even if they are not set. */
export function writeSectPr(
  writer: CJsonWriter,
  { settings, headerReference, footerReference }: CSectionProps,
  context: Pick<WriteContext, 'writeText'>,
): PlainObject {
  // The order of the keys matters. `type` comes before the settings, so that their own type
  // replaces 'nextPage', while `pgNumType` comes after them to fill in an empty object.
  return {
    type: 'nextPage',
    ...sectionSettings.toPlain(settings),
    footerReference: writeParts(writer, footerReference, context),
    headerReference: writeParts(writer, headerReference, context),
    pgNumType: sectionSettings.toPlain(settings).pgNumType ?? {},
  }
}

function writeParts(
  writer: CJsonWriter,
  slots: HeaderFooterSlots,
  { writeText }: Pick<WriteContext, 'writeText'>,
): PlainObject {
  return Object.fromEntries(
    headerFooterSlots.flatMap(slot => {
      const part = slots[slot]
      if (!part) return []
      // A part that was written before is reduced to its id, which is enough for `readPart` to
      // find it.
      if (writer.written.has(part)) return [[slot, { id: part.id }]]
      // Marked before its content is written, so meeting the part again within that content gives
      // just the id.
      writer.written.add(part)
      const type = part.kind === 'header' ? 'hdr' : 'ftr'
      return [[slot, { id: part.id, content: writeText(part.content.content), type }]]
    }),
  )
}

/** Reads a section for the open document. The section isn't part of the document yet. */
export function readSectPr(
  reader: CJsonReader,
  plain: Readonly<PlainObject>,
  context: Pick<ReadContext, 'readText'>,
): CSectionProps {
  const section = new CSectionProps(reader.document)
  section.settings = sectionSettings.fromPlain(plain)?.share() ?? section.settings
  for (const side of headerFooterSides) {
    const parts = plain[side]
    if (!isObject(parts)) continue
    // If a side is present, each of its slots is set, to undefined where nothing is written. A
    // side that is missing is left untouched.
    for (const slot of headerFooterSlots) section[side][slot] = readPart(reader, parts[slot], side, context)
  }
  return section
}

/** Reads a header or footer. If another section already has it, returns a copy, because sections can't share one. */
function readPart(
  reader: CJsonReader,
  plain: unknown,
  side: HeaderFooterSide,
  { readText }: Pick<ReadContext, 'readText'>,
): CHeaderFooterPart | undefined {
  // A part needs the document's collection of headers and footers, so nothing is read without a
  // document.
  if (!isObject(plain) || !reader.document) return undefined
  const id = asText(plain.id) ?? ''
  const known = reader.headersFooters.get(id)
  // The content in `plain` isn't looked at here. For a second section with only `{ id }`, the copy
  // supplies the content of the first.
  if (known) return known.copy()
  const part = new CHeaderFooterPart(reader.document.headersFooters, side === 'headerReference' ? 'header' : 'footer')
  readText(plain.content, part.content)
  // Registered after it has been filled, so that later sections copy a complete part.
  reader.headersFooters.set(id, part)
  return part
}
