/** Plugin with a dialog. It inserts the typed text into the document. */
import { element } from '../support/page-element'
import { EditorLink } from './editor-link'

/** Scripts that insert the constant `name`, by the kind of the editor. */
const scripts: Readonly<Record<string, string>> = {
  word: `const paragraph = Api.CreateParagraph()
    paragraph.AddText(name)
    Api.GetDocument().InsertContent([paragraph], true)`,
  cell: "Api.GetActiveSheet().GetRange('A2').SetValue(name)",
  slide: `const shape = Api.CreateShape('rect', 3600000, 1200000, Api.CreateSolidFill(31, 78, 121))
    shape.GetContent().GetItem(0).AddText(name)
    Api.GetPresentation().GetCurrentSlide().AddItem(shape)`,
}

const input = element<HTMLInputElement>('name')
let editorType = ''

const editor = new EditorLink(({ type, button, editorType: kind }) => {
  if (type === 'init') editorType = String(kind)
  // The first button inserts the text. The second one and the back key only close the dialog.
  if (type === 'button') void (button === '0' ? insert() : editor.say({ type: 'close' }))
})

async function insert(): Promise<void> {
  await editor.run(`{ const name = ${JSON.stringify(input.value)}; ${scripts[editorType] ?? ''} }`)
  editor.say({ type: 'close' })
}

element('more').addEventListener('toggle', () =>
  editor.say({ type: 'resize', width: 320, height: document.documentElement.scrollHeight }),
)
