/*
 * Checks scripts against whole documents in two ways. Random scripts, built from a seed, are run,
 * undone and redone, and the files written at each stage are compared. Then each call in the list
 * runs by itself, once plainly and once with tracked changes that are accepted, and both must
 * leave the same text. The calls use names that the script around them declares, so a new name has
 * to be added to both scripts.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { platform } from '../../common/base/platform'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { runScript } from '../../common/scripting/run-script'
import { realScriptEngine } from '../../common/scripting/scripting.test-model'
import { textsOf } from '../document/document-texts'
import { editorWith } from '../editor/word-editor.test-model'
import type { WordEditor } from '../editor/word-editor'
import { paragraphsOf } from '../blocks/container-selection'
import { getText } from '../text/paragraph/paragraph-text'

beforeAll(() => realScriptEngine())
// A fixed time, so that two files written in one test can't differ by a time taken from this
// clock.
beforeEach(() => {
  platform.now = () => 1_700_000_000_000
})

/**
 * Calls in the random scripts. `any` is a paragraph that the script has seen and that may have been removed since.
 * `place` and `word` are different in each call.
 */
const calls = [
  'any.AddText(word)',
  'any.GetRange(place, place + 3).AddText(word, "before")',
  'any.GetRange(place, place + 3).SetColor(255, 0, 0)',
  'any.GetRange(place, place + 3).AddHyperlink("example.com")',
  'any.GetItem(0)?.AddText(word)',
  'any.GetItem(0)?.Remove()',
  'any.InsertParagraph(word, "before")',
  'text.AddItem(any.Copy(), place)',
  'any.Remove()',
  'any.SetStyle("heading 1")',
  'any.GetTextPr().SetBold(place % 2 === 0)',
  'any.AddComment(word, "Ann")',
  'any.AddCaption(word)',
  'any.AddHeadingCrossRef("text", known[place % known.length])',
  'text.AddItem(Api.CreateTable(2, 2), place)',
  'any.AddItem(Api.CreateShape(), place)',
  'any.SetListLevel(list)',
  'text.SearchAndReplace({ searchString: "o", replaceString: word })',
]

/**
 * Writes the random values into the script as numbers, so a seed gives the same script on each
 * run. The place is 0 to 5 and may lie past the end of a short text.
 */
function scriptOf(random: Random): string {
  const steps = Array.from({ length: 25 }, () => {
    const [place, other] = [random.below(6), random.below(100)]
    return `step(${place}, ${other}, (any, place, word) => ${calls[random.below(calls.length)]})`
  })
  // Each step first adds the current paragraphs to known, which is never cleared, so removed ones
  // stay in it. With four in known, 7 as other picks the one at 7 % 4 = 3 and gives the word "w7".
  return `{
    const text = Api.GetDocument(), known = [], list = text.CreateList('1.')
    const step = (place, other, call) => {
      for (let i = 0; i < text.GetCount(); i++) if (text.GetItem(i).GetObjectKind() === 'paragraph') known.push(text.GetItem(i))
      call(known[other % known.length], place, 'w' + other)
    }
    ${steps.join('\n')}
  }`
}

const textIn = ({ document }: WordEditor): readonly string[] =>
  textsOf(document)
    .flatMap(paragraphsOf)
    .map(paragraph => getText(paragraph))

test.for([1, 2, 3, 4, 5, 6, 7, 8])(
  'seed %i: one undo reverts a whole script, and one redo restores its changes',
  async seed => {
    const editor = editorWith('one [two]|¶three {four} five¶¶six/ seven')
    const { document } = editor
    const before = writeDocyFile(document)
    const { error } = await runScript(editor, scriptOf(new Random(seed)))
    // No call may throw, even on a removed paragraph.
    expect(error).toBeUndefined()
    const after = writeDocyFile(document)
    editor.zyl_undo()
    expect(writeDocyFile(document)).toEqual(before)
    editor.zyl_redo()
    expect(writeDocyFile(document)).toEqual(after)
  },
)

test.for(calls)('%s has the same result with accepted tracked changes as without tracking', async call => {
  const texts: (readonly string[])[] = []
  // The untracked pass comes first, so texts[0] is the result to match.
  for (const isTracked of [false, true]) {
    const editor = editorWith('one [two]|¶three {four} five¶¶six/ seven')
    editor.zyl_SetTrackRevisions(isTracked)
    // With one paragraph in known, place % known.length is 1 % 1 = 0, so the cross-reference gets
    // the heading.
    const { error } = await runScript(
      editor,
      `{
        const text = Api.GetDocument(), list = text.CreateList('1.'), place = 1, word = 'new'
        const any = text.GetItem(1), known = [text.GetItem(3)]
        known[0].SetStyle('heading 1')
        ${call}
      }`,
    )
    expect(error).toBeUndefined()
    editor.zyl_AcceptAllChanges()
    texts.push(textIn(editor))
  }
  expect(texts[1]).toEqual(texts[0])
})
