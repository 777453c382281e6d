import { insertAtPlace, ownTextAround } from '../containers/item-rows'
import type { ParagraphItem } from '../item-contract'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { CParagraphNearPos } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { getContentPos, setSelectionContentPos } from '../cursor/paragraph-selection'
import { neighbourRun, placeAt, type TextPlace } from '../cursor/text-walk'

/**
 * Inserts a mark at the start of the selection, at its end, or both. The selection begins in `first` and ends in
 * `last`. If nothing is selected, the marks are inserted at the cursor. Returns false if there is no text at that
 * place.
 */
export function encloseSelection(
  first: CParagraph,
  last: CParagraph,
  { start, end }: { readonly start?: ParagraphItem; readonly end?: ParagraphItem },
): boolean {
  const startPlace = selectionEdge(first, 'start')
  const endPlace = selectionEdge(last, 'end')
  if (!startPlace || !endPlace) return false
  const isPlace = startPlace.run === endPlace.run && startPlace.position === endPlace.position
  keepSelection([...new Set([first, last])], () => {
    if (isPlace) {
      insertAtPlace(
        startPlace,
        [start, end].flatMap(mark => mark ?? []),
      )
      return
    }
    // The end mark is inserted first, because this doesn't move the start.
    if (end) insertAtPlace(endPlace, [end])
    if (start) insertAtPlace(startPlace, [start])
  })
  return true
}

/**
 * Runs `step`, which inserts items between the runs of the paragraphs. Then corrects their content and selects the same
 * text as before.
 */
export function keepSelection(paragraphs: readonly CParagraph[], step: () => void): void {
  const held = paragraphs.map(holdSelection)
  step()
  paragraphs.forEach((paragraph, i) => {
    correctContent(paragraph)
    held[i]?.()
  })
}

/**
 * Remembers what is selected in the paragraph, even if runs are split later. Returns a function that selects it again.
 */
function holdSelection(paragraph: CParagraph): () => void {
  const positions = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  const isForward = positions[0].compare(positions[1]) <= 0
  const ends = paragraph.selection.isUsed ? positions.map(position => placeAt(paragraph, position)) : []
  const held = ends.map(
    (place, i) => place && new CParagraphNearPos(place.run, place.position, { isEnd: (i === 1) === isForward }),
  )
  return () => {
    const [start, end] = held.map(place => place?.getContentPos())
    for (const place of held) place?.release()
    if (!start || !end) return
    setSelectionContentPos(paragraph, start, end)
    setContentPos(paragraph, end, { isExact: true })
  }
}

function selectionEdge(paragraph: CParagraph, edge: 'start' | 'end'): TextPlace | undefined {
  const { isUsed } = paragraph.selection
  const ends = [
    getContentPos(paragraph, isUsed ? 'selectionStart' : 'cursor'),
    getContentPos(paragraph, isUsed ? 'selectionEnd' : 'cursor'),
  ] as const
  const isForward = ends[0].compare(ends[1]) <= 0
  const position = ends[(edge === 'start') === isForward ? 0 : 1]
  const place = placeAt(paragraph, position)
  // Marks can only enclose an equation as a whole.
  const equation = place && ownTextAround(place.run)
  const beside = equation && neighbourRun(equation, edge === 'start' ? -1 : 1)
  if (beside) return { run: beside, position: edge === 'start' ? beside.elements.length : 0 }
  // Marks can't be inserted after the paragraph's end mark.
  return place && { run: place.run, position: Math.min(place.position, place.run.lastPosition) }
}
