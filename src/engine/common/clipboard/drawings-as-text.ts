/** Converts drawings that were copied elsewhere to content for text documents. */
import { runWithoutHistory } from '../base/history/run-without-history'
import { objectRegistry } from '../base/object-registry'
import type { PastedText } from '../binary/word/paste-reader'
import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { CTableFrame } from '../drawing/objects/table-frame'
import { tableCopyForDocument } from '../drawing/objects/wrap/table-wrapping'
import { Document } from '../../word/document/document'
import type { CRunElement } from '../../word/text/run/run-element'
import { CParagraph } from '../../word/text/paragraph/paragraph'
import { CTextRun } from '../../word/text/run/text-run'
import { convertDrawings } from './converted-drawings'

/** Returns a text element that contains the drawing. */
export type HolderFor = (drawing: GraphicObjectBase) => CRunElement

/** Returns the drawings in one line, followed by the tables, or undefined if there are none. */
export function drawingsAsText(drawings: readonly GraphicObjectBase[], holderFor: HolderFor): PastedText | undefined {
  // An empty array would otherwise give a result with empty `content` instead of undefined.
  if (drawings.length === 0) return undefined
  return runWithoutHistory(() =>
    objectRegistry.withoutRegistration(() => {
      // `document` starts with whatever its constructor puts in. That is taken out below before
      // `content` goes in, so the document ends up with the same elements as the returned list.
      const document = objectRegistry.whileLoading(() => new Document())
      // A table without a copy for documents is dropped by the `?? []`. Tables keep their order
      // among themselves but not their place between other drawings: picture, table, shape becomes
      // a line with picture and shape, then the table.
      const tables = drawings.flatMap(drawing =>
        drawing instanceof CTableFrame ? (tableCopyForDocument(drawing) ?? []) : [],
      )
      const others = convertDrawings(
        drawings.filter(drawing => !(drawing instanceof CTableFrame)),
        { isDocument: true },
      )
      // The line is used only if `others` has entries, so copied tables alone don't get an empty
      // paragraph before them.
      const line = new CParagraph(document)
      const run = new CTextRun()
      run.fill(others.map(holderFor))
      line.fill([run])
      const content = others.length > 0 ? [line, ...tables] : tables
      document.takeOut(0, document.content.length)
      document.putIn(0, content)
      return { content, isLastMarkCopied: false, document, hasOwnLook: true }
    }),
  )
}
