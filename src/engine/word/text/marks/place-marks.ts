import { insertAtPlace, ownTextAround } from '../containers/item-rows'
import type { ParagraphItem } from '../item-contract'
import { correctContent, setContentPos } from '../paragraph/content-correction'
import { CParagraphNearPos } from '../cursor/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { selectionEnds } from '../cursor/cursor-moves'
import { getContentPos, getEndPos, getStartPos, setSelectionContentPos } from '../cursor/paragraph-selection'
import { neighbourRun, placeAt, type TextPlace } from '../cursor/text-walk'

/**
 * Inserts a mark at the start of the selection, at its end, or both. The selection begins in `first` and ends in
 * `last`; with their `applyToAll`, it contains the whole paragraphs. If nothing is selected, the marks are inserted at
 * the cursor. Returns false if there is no text at that place.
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
  const selectAgain = paragraphs.map(holdSelection)
  step()
  paragraphs.forEach((paragraph, i) => {
    correctContent(paragraph)
    selectAgain[i]?.()
  })
}

/**
 * Remembers what is selected in the paragraph, even if runs are split later. Returns a function that selects it again.
 */
function holdSelection(paragraph: CParagraph): () => void {
  const positions = [getContentPos(paragraph, 'selectionStart'), getContentPos(paragraph, 'selectionEnd')] as const
  const isForward = positions[0].compare(positions[1]) <= 0
  const ends = paragraph.selection.isUsed ? positions.map(position => placeAt(paragraph, position)) : []
  const heldEnds = ends.map(
    (place, i) => place && new CParagraphNearPos(place.run, place.position, { isEnd: (i === 1) === isForward }),
  )
  return () => {
    const [start, end] = heldEnds.map(place => place?.getContentPos())
    for (const place of heldEnds) place?.release()
    if (!start || !end) return
    setSelectionContentPos(paragraph, start, end)
    setContentPos(paragraph, end, { isExact: true })
  }
}

function selectionEdge(paragraph: CParagraph, edge: 'start' | 'end'): TextPlace | undefined {
  const { applyToAll, selection } = paragraph
  const isOfCursor = !applyToAll && !selection.isUsed
  const [start, end] = applyToAll ? [getStartPos(paragraph), getEndPos(paragraph)] : selectionEnds(paragraph)
  const place = placeAt(paragraph, isOfCursor ? getContentPos(paragraph) : edge === 'start' ? start : end)
  // Marks can only enclose an equation as a whole.
  const equation = place && ownTextAround(place.run)
  const beside = equation && neighbourRun(equation, edge === 'start' ? -1 : 1)
  if (beside) return { run: beside, position: edge === 'start' ? beside.elements.length : 0 }
  // Marks can't be inserted after the paragraph's end mark.
  return place && { run: place.run, position: Math.min(place.position, place.run.lastPosition) }
}
