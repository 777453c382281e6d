/*
 * Checks which text is selected between two places, given as paths or as edges of the document.
 * The expected strings show the selection in brackets and the cursor as a bar, so they also tell
 * its direction.
 */
import { expect, test } from 'vitest'
import { paragraphsOf } from '../blocks/container-selection'
import { describe } from '../blocks/container.test-model'
import type { DocPos, DocPosEdge } from '../text/block-element'
import { runsOf } from '../text/paragraph/paragraph-content'
import { selectContentRange } from './content-range'
import { textDocument } from './document.test-model'

/** Index of a paragraph and a position in its first run, or an edge of the document. */
type Place = readonly [paragraph: number, position: number] | DocPosEdge

// In the second row the start is in the third paragraph and the end in the first, so the bar
// stands before the bracket.
test.each<[start: Place, end: Place, selected: string]>([
  [[0, 1], [1, 2], 'o[ne¶tw]|o¶three'],
  [[2, 1], [0, 3], 'one|[¶two¶t]hree'],
  [[1, 1], [1, 2], 'one¶t[w]|o¶three'],
  [[1, 2], [1, 1], 'one¶t|[w]o¶three'],
  ['start', [1, 1], '[one¶t]|wo¶three'],
  [[2, 0], 'end', 'one¶two¶[three]|'],
])('the text from %j to %j is selected: %s', (start, end, selected) => {
  const document = textDocument('one|¶two¶three')
  const pathTo = (place: Place): DocPos | DocPosEdge => {
    if (typeof place === 'string') return place
    const [index, position] = place
    const paragraph = paragraphsOf(document)[index]!
    const [run] = runsOf(paragraph)
    // The path leads from the document through the paragraph to its run: [1, 2] ends behind "tw"
    // in "two".
    return [
      { object: document, position: index },
      { object: paragraph, position: 0 },
      { object: run!, position },
    ]
  }
  selectContentRange(document, pathTo(start), pathTo(end))
  expect(describe(document)).toBe(selected)
})

test('a path through another document selects nothing', () => {
  const [document, other] = [textDocument('one|'), textDocument('two|')]
  // No place is found for the start, so the valid end alone selects nothing.
  selectContentRange(document, [{ object: other, position: 0 }], 'end')
  expect(describe(document)).toBe('one|')
})
