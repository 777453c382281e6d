/*
 * Checks the corrections that follow a typed word: quotes, dashes, spaces before punctuation,
 * periods and links. The same words are entered in each of the `ways`, because keyboards may send
 * letters one by one, compose a word or send it whole, and the result must be the same. The later
 * tests interrupt a composition with a key, a save or an undo before it ends.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { describe as describeText } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { runsOf } from '../text/paragraph/paragraph-content'
import { textOfItem } from '../text/paragraph/paragraph-text'
import { CRunLanguage } from '../text/props/run-language'
import { CRunProps } from '../text/props/run-props'
import { editorWith, type } from './word-editor.test-model'
import type { WordEditor } from './word-editor'

beforeEach(() => {
  resetEngine()
  installTestFonts()
})

const english = 1033
const german = 1031
const french = 1036

/**
 * The language is set on the existing run `one `, next to which the tests type, since the
 * corrections depend on the language of the text.
 */
function open(language: number, isTracked: boolean): WordEditor {
  const editor = editorWith('one |')
  const Lang = new CRunLanguage({ Val: language })
  for (const run of runsOf(editor.document.paragraphs[0]!)) run.pr = new CRunProps({ Lang }).share()
  settingFields.trackRevisions.set(editor.document, isTracked)
  return editor
}

/**
 * Sends one letter per call, with the length of the composed word so far: 1 to 5 for `don't`. The
 * word counts as finished only with `endComposition`.
 */
function compose(editor: WordEditor, word: string): void {
  for (let length = 1; length <= word.length; length++) {
    editor.input.replaceAroundCaret(0, 0, word.charAt(length - 1), length)
  }
  editor.input.endComposition()
}

/** Ways in which keyboards enter a word and the space after it. */
const ways: Readonly<Record<string, (editor: WordEditor, word: string) => void>> = {
  'letter by letter': (editor, word) => type(editor, `${word} `),
  // The space follows as ordinary input with a composed length of 0, after the composition has
  // ended.
  composed: (editor, word) => {
    compose(editor, word)
    editor.input.replaceAroundCaret(0, 0, ' ', 0)
  },
  'composed together with the space': (editor, word) => compose(editor, `${word} `),
  'at once': ({ input }, word) => input.replaceAroundCaret(0, 0, `${word} `, 0),
}

/**
 * Finds the links that lie directly in a paragraph, not those inside other containers.
 */
const linksOf = ({ document }: WordEditor) =>
  document.paragraphs.flatMap(({ content }) => content.filter(item => item instanceof CHyperlinkContainer))

// The parameter `type` hides the imported function of that name in this block. Each way also
// enters a space after the word, which is why the expected texts end with one.
describe.each(Object.entries(ways))('autocorrection of typed words (%s)', (_name, type) => {
  test.each([
    [english, "don't", 'don’t '],
    [english, `"a" ('b')`, '“a” (‘b’) '],
    [english, 'a--b', 'a—b '],
    [english, 'a -b', 'a –b '],
    [english, 'ah 12:30 !', 'ah 12:30 ! '],
    [german, `"geht's"`, '„geht’s“ '],
    [french, 'quoi ?', 'quoi\u00a0? '],
    [french, 'vu: 12:30', 'vu\u00a0: 12:30 '],
    [french, 'http://a.b:80/?x', 'http://a.b:80/?x '],
  ])('in text with the language id %i, %j becomes %j', (language, word, expected) => {
    for (const isTracked of [false, true]) {
      const editor = open(language, isTracked)
      type(editor, word)
      expect(editor.input.textAroundCaret(99)).toEqual({ before: `one ${expected}`, after: '', hasSelection: false })
    }
  })

  test('a second space inserts a period', () => {
    const editor = open(german, false)
    type(editor, `"geht's"`)
    editor.input.replaceAroundCaret(0, 0, ' ', 0)
    expect(editor.input.textAroundCaret(99).before).toBe('one „geht’s“. ')
  })

  // Removes the four characters of `one ` first. With tracking on they stay in the paragraph as
  // removed text, right before the first address, and must not become part of it.
  test('addresses become links, also after a removed word', () => {
    const editor = open(english, true)
    editor.input.replaceAroundCaret(4, 0, '', 0)
    type(editor, 'a@b.cd')
    type(editor, 'www.a.b')
    expect(linksOf(editor).map(({ address }) => address)).toEqual(['mailto:a@b.cd', 'http://www.a.b'])
  })
})

test('a composed word is corrected in place after the cursor has moved, and the cursor stays', () => {
  const editor = open(english, false)
  for (const letter of "don't") editor.input.replaceAroundCaret(0, 0, letter, 5)
  // The cursor leaves the word while it is still being composed. The `x` typed at the end shows
  // that the correction hasn't pulled the cursor back.
  pressKey(editor.document, { key: 'Home', ctrlKey: false, shiftKey: false, metaKey: false })
  editor.input.endComposition()
  editor.input.replaceAroundCaret(0, 0, 'x', 0)
  expect(describeText(editor.document)).toBe('x|one don’t')
})

test('a word that the keyboard corrects stays in its link and its comment', () => {
  const editor = editorWith('see [htis]| now')
  const { document, input } = editor
  editor.zyl_addHyperlink({ address: 'https://a.example' })
  // Selects the word again for the comment. ArrowRight then puts the cursor behind it, so the
  // keyboard can replace the four letters before the caret.
  editor.zyl_findText({ text: 'htis' })
  const comment = new zyl_CCommentDataWord()
  comment.zyl_putText('Which one?')
  editor.zyl_addComment(comment)
  pressKey(document, { key: 'ArrowRight', ctrlKey: false, shiftKey: false, metaKey: false })
  input.replaceAroundCaret(4, 0, 'this', 0)
  const [link] = linksOf(editor)
  expect([describeText(document), link && textOfItem(link)]).toEqual(['see this| now', 'this'])
  expect(document.comments.items).toHaveLength(1)
})

test('a word that is saved while it is composed is corrected when the composition ends', () => {
  const editor = open(english, false)
  for (const letter of "don't") editor.input.replaceAroundCaret(0, 0, letter, 5)
  // Saving must neither end the composition nor lose track of the word, as the apostrophe is still
  // corrected afterwards.
  editor.zyl_Save(true)
  editor.input.endComposition()
  expect(describeText(editor.document, { withMarks: false })).toBe('one don’t')
})

test("undo removes the word that is being composed, and doesn't correct it first", () => {
  const editor = open(english, false)
  for (const letter of "don't") editor.input.replaceAroundCaret(0, 0, letter, 5)
  editor.zyl_undo()
  expect(describeText(editor.document, { withMarks: false })).toBe('one ')
})
