import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { textContainer } from '../blocks/container.test-model'
import './registrations'
import { WordEditor } from './word-editor'

/** Creates an editor with a new document. Its text is given in the notation of `textContainer`. */
export function editorWith(notation: string): WordEditor {
  const editor = new WordEditor()
  const { document } = editor
  runWithoutHistory(() => {
    const { content, cursor, selection } = textContainer(notation)
    const elements = [...content]
    for (const element of elements) element.parent = undefined
    document.takeOut(0, document.content.length)
    document.putIn(0, elements)
    Object.assign(document.cursor, cursor)
    Object.assign(document.selection, selection)
  })
  return editor
}

/** Types a text letter by letter, as a soft keyboard does. */
export function type({ input }: WordEditor, text: string): void {
  for (const letter of text) input.replaceAroundCaret(0, 0, letter, 0)
}
