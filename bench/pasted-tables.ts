/** Measures pasting long tables into texts and onto slides. */
import { installTestFonts } from '../test/fonts'
import { ClipboardDataType, CopiedData } from '../src/engine/common/clipboard/clipboard-kinds'
import { readHtml } from '../src/engine/common/clipboard/html/read-html'
import { WordEditor } from '../src/engine/word/editor/word-editor'
import '../src/engine/word/editor/registrations'
import '../src/engine/slide/editor/registrations'
import { editorWithSlides } from '../src/engine/slide/editor/slides.test-model'
import { viewPort } from './support/two-pages'

const { HtmlElement, Internal } = ClipboardDataType

installTestFonts()

const rows = 10_000
/**
 * Row 3 gives the cells "item 3", "some words" and "21".
 */
const cells = (row: number): string => [`item ${row}`, 'some words', row * 7].map(text => `<td>${text}</td>`).join('')
const html = `<table>${Array.from({ length: rows }, (_, row) => `<tr>${cells(row)}</tr>`).join('')}</table>`

/** Logs the processor time of this thread, because other processes use the machine too. */
async function measure(what: string, step: () => unknown): Promise<void> {
  // The second call gets this reading and returns the difference to it, in microseconds, hence the
  // division by 1000. Time spent waiting or on other threads does not count.
  const before = process.threadCpuUsage()
  await step()
  const { user, system } = process.threadCpuUsage(before)
  console.log(what.padEnd(46), `${((user + system) / 1000).toFixed(0).padStart(6)} ms`)
}

function newText(): WordEditor {
  const editor = new WordEditor()
  editor.document.viewPort = viewPort
  return editor
}

const source = newText()
// The HTML is parsed inside the step, so parsing is part of this figure. The steps up to the copy
// work on the same editor and depend on their order: the undo needs this paste, and the redo
// brings back the table that is copied afterwards.
await measure('HTML pasted into a text', () => source.pasteData(HtmlElement, readHtml(html)!))
await measure('the same undone', () => source.zyl_undo())
await measure('the same redone', () => source.zyl_redo())

const copied = new CopiedData()
source.zyl_selectAll()
await measure('the table copied', () => source.fillCopyData(copied, Internal))
// The new editor is created within the step, so its creation is included in the time.
await measure('the copy pasted into a text', () => newText().pasteData(Internal, copied.internal!))

// Here the HTML is parsed while the list is built, before any measurement, so the slide figures
// cover only the paste.
for (const [what, kind, content] of [
  ['HTML pasted onto a slide', HtmlElement, readHtml(html)!],
  ['the copy pasted onto a slide', Internal, copied.internal!],
] as const) {
  // Each paste gets its own editor, so the second does not meet the table of the first.
  const editor = await editorWithSlides([])
  await measure(what, () => editor.pasteData(kind, content))
}
