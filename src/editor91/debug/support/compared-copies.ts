/** Compares the open document with another one, or merges both. The app has no screen for this. */

import type { WordEditor } from '../../../engine/word/editor/word-editor'
import { element } from './page-element'
import { samples } from '../sample-files/documents'
import { listSaves } from './stored-saves'

/**
 * The fields are optional because the frame can still be loading when a button is pressed.
 */
interface EditorFrame extends Window {
  readonly Common?: { readonly EditorApi?: { get(): WordEditor | undefined } }
}

/** Offers the sample texts, and the documents that were saved on the start page. */
export async function offerCopies(): Promise<void> {
  const list = element<HTMLSelectElement>('copies')
  const saves = await listSaves()
  // Both kinds of entries give a Response, so the bytes are read in one way. Nothing is fetched
  // before an entry is used.
  const files = [
    ...samples
      .filter(({ documentType }) => documentType === 'word')
      .map(({ name, address }) => ({ name, read: () => fetch(address) })),
    ...saves
      .filter(({ documentType }) => documentType === 'word')
      .map(({ name, file }) => ({ name: `${name}, saved`, read: () => Promise.resolve(new Response(file)) })),
  ]
  // The options have the order of the files, because selectedIndex is used as an index into them.
  // The list must therefore have no options of its own.
  list.append(...files.map(({ name }) => new Option(name)))
  const use = async (step: (editor: WordEditor, bytes: Uint8Array) => Promise<void> | undefined): Promise<void> => {
    // The frame is looked up at each press, so a document opened later is found as well. Without
    // an editor or a chosen entry, nothing happens.
    const frame: EditorFrame | null | undefined = document.querySelector('iframe')?.contentWindow
    const editor = frame?.Common?.EditorApi?.get()
    const response = await files[list.selectedIndex]?.read()
    if (editor && response) await step(editor, new Uint8Array(await response.arrayBuffer()))
  }
  // Each editor gets the callback once, however often the user compares. The set is weak, so it
  // does not keep an editor in memory that is gone.
  const asking = new WeakSet<WordEditor>()
  element('compare').addEventListener('click', () => {
    void use((editor, bytes) => {
      if (!asking.has(editor)) {
        asking.add(editor)
        editor.zyl_registerCallback('zyl_onAcceptChangesBeforeCompare', answer =>
          answer(confirm('Changes that are there already are accepted first. Go on?')),
        )
      }
      return editor.zyl_compareDocument(bytes)
    })
  })
  element('merge').addEventListener('click', () => void use((editor, bytes) => editor.zyl_mergeDocument(bytes)))
}
