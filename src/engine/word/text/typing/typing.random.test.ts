/*
 * Applies random edits to one paragraph and compares it after each step with a plain string. An
 * edit changes the paragraph and returns the string it should now have, computed from the letters
 * before, behind and inside the selection. Bold text is written in capitals, so a single string
 * covers both text and formatting. The paragraph is kept from step to step, so later edits meet
 * the split and empty runs that earlier ones left behind.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { getSelectedText } from '../run/run-text'
import { CTextPrItem } from '../run/text-pr-item'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import type { CParagraphContentPos } from '../cursor/content-pos'
import { CParagraph } from '../paragraph/paragraph'
import { describe, textParagraph } from '../paragraph/paragraph.test-model'
import { runsOf } from '../paragraph/paragraph-content'
import { removeSelection, selectAll, setSelectionContentPos } from '../cursor/paragraph-selection'
import { appendParagraph, splitParagraph } from '../paragraph/split-join'
import { contentPosOf } from '../cursor/text-walk'
import { addAtCursor, typeTextAtCursor, removeAtCursor } from './typing'

/** Returns the text of a paragraph, with bold letters as capitals. */
function lettersOf(paragraph: CParagraph): string {
  const texts = [...runsOf(paragraph)].map(run => {
    const text = getSelectedText(run, { all: true, paragraphSeparator: '' }) ?? ''
    return run.pr.Bold ? text.toUpperCase() : text
  })
  return texts.join('')
}

/** Returns a position after `count` letters. At the border of runs there are several, and a random one is chosen. */
function placeBehind(count: number, paragraph: CParagraph, random: Random): CParagraphContentPos {
  // Counts the letters of the runs passed so far. In `one two/ three`, count 7 fits twice:
  // position 7 of the first run and position 0 of the second.
  let before = 0
  const positions = [...runsOf(paragraph)].flatMap(run => {
    const position = count - before
    before += run.lastPosition
    return position >= 0 && position <= run.lastPosition ? (contentPosOf({ run, position }) ?? []) : []
  })
  return random.pick(...positions)!
}

/** Changes the text at the cursor or the selected text, and returns the expected text. `|` stands for the cursor. */
type Edit = (paragraph: CParagraph, before: string, behind: string, selected: string) => string

const choose = (paragraph: CParagraph, isBold: boolean) => addAtCursor(paragraph, new CTextPrItem({ Bold: isBold }))

const edits: readonly Edit[] = [
  (paragraph, before, behind) => {
    // The formatting is chosen before typing because the letter would otherwise depend on the text
    // around the random place, and its case could not be predicted.
    choose(paragraph, true)
    typeTextAtCursor(paragraph, 'x')
    return `${before}X|${behind}`
  },
  (paragraph, before, behind) => {
    choose(paragraph, false)
    typeTextAtCursor(paragraph, 'x')
    return `${before}x|${behind}`
  },
  (paragraph, before, behind) => {
    removeAtCursor(paragraph, 'backwards')
    return `${before.slice(0, -1)}|${behind}`
  },
  (paragraph, before, behind) => {
    removeAtCursor(paragraph, 'forwards')
    return `${before}|${behind.slice(1)}`
  },
  (paragraph, before, behind) => {
    const next = new CParagraph()
    splitParagraph(paragraph, next)
    // This has to be compared before the paragraphs are joined again, since a letter on the wrong
    // side of the split would no longer show in the joined text.
    expect([lettersOf(paragraph), lettersOf(next)]).toEqual([before, behind])
    selectAll(next)
    appendParagraph(paragraph, next)
    return `${before}|${behind}`
  },
]

const editsOfSelection: readonly Edit[] = [
  (paragraph, before, behind, selected) => {
    choose(paragraph, true)
    // Only ends the selection. The selected letters stay, as the expected text shows, and without
    // a `|` in it the cursor is not compared.
    removeSelection(paragraph)
    return before + selected.toUpperCase() + behind
  },
  (paragraph, before, behind, selected) => {
    choose(paragraph, false)
    removeSelection(paragraph)
    return before + selected.toLowerCase() + behind
  },
  (paragraph, before, behind) => {
    // A full stop has no capital form, so the expected text is the same whether or not it takes
    // over bold from the replaced letters.
    typeTextAtCursor(paragraph, '.')
    return `${before}.|${behind}`
  },
]

test.each(Array.from({ length: 30 }, (_, seed) => seed))(
  'seed %i: random edits give the expected text and cursor',
  seed => {
    const random = new Random(seed)
    const paragraph = textParagraph('one two/ three')
    for (let step = 0; step < 100; step++) {
      const text = lettersOf(paragraph)
      // There is one more place than there are letters, hence the `+ 1`. Sorting makes `start` the
      // smaller one, and equal numbers leave nothing to select.
      const [start = 0, end = 0] = [0, 0].map(() => random.below(text.length + 1)).sort((a, b) => a - b)
      const positions = [start, end].map(count => placeBehind(count, paragraph, random))
      setContentPos(paragraph, positions[0]!)
      const isSelected = start < end && random.below(2) === 0
      if (isSelected) setSelectionContentPos(paragraph, positions[0]!, positions[1]!)
      const edit = random.pick(...(isSelected ? editsOfSelection : edits))!
      // Recorded before the edit and put on both sides of the comparisons, so that a failure shows
      // the state that led to it. The number is -1 for an edit of a selection.
      const seen = `${describe(paragraph, { withRuns: true })}, ${edits.indexOf(edit)}`
      const expected = edit(
        paragraph,
        text.slice(0, start),
        text.slice(isSelected ? end : start),
        text.slice(start, end),
      )
      correctContent(paragraph)
      expect([seen, lettersOf(paragraph)]).toEqual([seen, expected.replace('|', '')])
      // Without the borders of runs, the index of `|` is the number of letters before the cursor,
      // so it can be compared with the plain string.
      if (expected.includes('|'))
        expect([seen, describe(paragraph).indexOf('|')]).toEqual([seen, expected.indexOf('|')])
    }
  },
)
