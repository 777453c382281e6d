/*
 * Turns the list of known formulas into a text document, two paragraphs for each, so that every
 * formula can be compared in a line and on its own.
 */
import { objectRegistry } from '../../../engine/common/base/object-registry'
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { Document } from '../../../engine/word/document/document'
import { createTextRun } from '../../../engine/word/text/fields/field-result'
import { knownFormulas } from './formulas'

/** Creates a text document with all known formulas. Each formula is shown beside its title, and alone below it. */
export function createFormulary(): Document {
  const document = objectRegistry.whileLoading(() => new Document())
  objectRegistry.whileLoading(() =>
    runWithoutHistory(() => {
      const paragraphs = knownFormulas.flatMap(({ title, create }) => {
        const [heading, below] = [document.createParagraph(), document.createParagraph()]
        // `create` is called twice because each paragraph needs its own equation; one equation
        // cannot be in both. `flatMap` then joins the pairs into one flat list.
        heading.fill([createTextRun(`${title}: `), create()])
        below.fill([create()])
        return [heading, below]
      })
      document.takeOut(0, document.content.length)
      document.putIn(0, paragraphs)
    }),
  )
  return document
}
