/*
 * Runs short scripts on a document that holds one form, and compares what they return with the
 * expected values. A row of the table names the kind of form, the code and the result. `runWith`
 * builds a new editor for it, and the script finds the control through `GetForms`, so the choice
 * of wrapper class is tested too.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadEquations } from '../../common/binary/math/equation-forms'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { CComplexFormProps, CFormProps, CTextFormProps } from '../controls/control-kinds'
import { addControl } from '../controls/control.test-model'
import { editorWith } from '../editor/word-editor.test-model'

beforeAll(async () => {
  await Promise.all([realScriptEngine(), loadEquations()])
})

const form = new CFormProps({ key: 'a' })
const kinds = {
  textForm: { form, textForm: new CTextFormProps({}) },
  complexForm: { form, complexForm: new CComplexFormProps({ isComplex: true }) },
  picture: { form, isPicture: true },
}

/**
 * The code runs in a block whose last expression is the result. An error becomes a text starting
 * with "!", so a failing script shows its message in the comparison.
 */
async function runWith(kind: keyof typeof kinds, code: string): Promise<unknown> {
  const editor = editorWith('|')
  addControl(editor.document, kinds[kind])
  const { value, error } = await runScript(
    editor,
    `{ const text = Api.GetDocument(), [form] = text.GetForms(); ${code} }`,
  )
  return error ? `! ${error.message}` : value
}

/**
 * The inner quotes make this a string literal in the script into which it is inserted.
 */
const picture = `'data:image/png;base64,${'A'.repeat(8)}'`

test.for([
  ['textForm', 'const kinds = [form.GetObjectKind(), form.GetKey()]; kinds', ['form', 'a']],
  ['textForm', '[form.SetBackgroundColor(-1, 0, 0), form.SetBackgroundColor(255, 0, 0)]', [false, true]],
  [
    'complexForm',
    '[form.Add(), form.Add("one "), form.Add("two"), form.GetText(), text.ClearAllForms()]',
    [false, true, true, 'one two', true],
  ],
  ['complexForm', '[form.Add(form), form.Add(form.Copy())]', [false, true]],
  [
    'picture',
    `[form.SetImage(''), form.SetImage('https://example.com/x.png'), form.SetImage(${picture}, 360000, 720000)]`,
    [false, false, true],
  ],
] as const)('a script can read or change a form (%s): %s', async ([kind, code, expected]) => {
  expect(await runWith(kind, code)).toEqual(expected)
})
