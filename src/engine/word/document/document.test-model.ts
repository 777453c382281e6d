import { History, useHistory } from '../../common/base/history/history'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { textContainer } from '../blocks/container.test-model'
import { Document } from './document'

/** History of the document that was created last. */
export let documentHistory: History

/** Creates a document for tests, with its own history. The notation is that of `textContainer`, such as "one|¶two". */
export function textDocument(notation = '|'): Document {
  const document = objectRegistry.whileLoading(() => {
    const newDocument = new Document()
    runWithoutHistory(() => {
      const { content, cursor, selection } = textContainer(notation)
      const elements = [...content]
      const copies = [cursor, selection].map(source => Object.assign({}, source))
      for (const element of elements) element.parent = undefined
      newDocument.takeOut(0, newDocument.content.length)
      newDocument.putIn(0, elements)
      Object.assign(newDocument.cursor, copies[0])
      Object.assign(newDocument.selection, copies[1])
    })
    return newDocument
  })
  documentHistory = useHistory(new History(document))
  return document
}
