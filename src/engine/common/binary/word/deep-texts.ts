/**
 * Writes and reads the texts of deeply nested tables. Records inside each other would overflow the stack before the
 * model's own limit is reached. Texts below a certain depth are therefore stored one after the other in a separate
 * table, and the records of their cells only contain the numbers of these texts.
 */
import { int32 } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { depthOf, mostContainers } from '../../../word/blocks/container-content'
import type { DocyBodyReader } from './body-reader'
import type { DocyBodyWriter } from './body-writer'
import { CellRecord, ListEntry } from './record-numbers'

const deepestInPlace = 40

export function writeCellText(body: DocyBodyWriter, text: CBlockContainer): void {
  const { context } = body
  const { writer, deepTexts } = context
  if (context.depth === deepestInPlace) {
    writer.writeValue(CellRecord.DeepText, int32, deepTexts.push(text) - 1)
    return
  }
  context.depth++
  writer.writeItem(CellRecord.Content, () => body.writeContent(text.content))
  context.depth--
}

/**
 * Writes the texts of cells that are nested too deeply to contain them. Must be called when all other texts are
 * written. Further deep texts inside these are written too.
 */
export function writeDeepTexts(body: DocyBodyWriter): void {
  const { context } = body
  for (const { content } of context.deepTexts) context.writer.writeItem(ListEntry, () => body.writeContent(content))
}

export function readDeepTexts(body: DocyBodyReader): void {
  const { stream, reader, deepTexts } = body.state
  let number = 0
  reader.readRecords(stream.bytesLeft, (_, length) => {
    const text = deepTexts.get(number++)
    if (!text) return ReadResult.ReadUnknown
    if (depthOf(text) > mostContainers) stream.damaged = true
    else body.readInto(text, length)
    return ReadResult.ReadOk
  })
}
