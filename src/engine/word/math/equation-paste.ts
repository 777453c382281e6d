/*
 * Lets a copied fragment be pasted at a cursor inside an equation. Loading the module registers
 * two callbacks with the block-level insertion code, and both convert the fragment into a
 * temporary equation. The first only checks that something is left after conversion; the second
 * splits the run at the cursor and puts the converted items into the gap.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { setCurrentElement } from '../blocks/container-selection'
import { registerEquationPaste, type InsertionPlace } from '../blocks/fragment-insertion'
import type { CSelectedFragment } from '../blocks/selected-fragment'
import { addToContent } from '../text/containers/container-items'
import { isTextRun } from '../text/cursor/content-pos'
import { removeSelection } from '../text/cursor/paragraph-selection'
import type { ParagraphItem } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { correctContent } from '../text/paragraph/content-correction'
import { isItemParent } from '../text/paragraph/paragraph-content'
import { addText } from '../text/run/run-content'
import { changedRunProps } from '../text/run/run-formatting'
import { splitRun } from '../text/run/run-split'
import type { CTextRun } from '../text/run/text-run'
import { CEquation, createEquation } from './equation'
import { CMathSlot } from './slot/math-slot'
import { slotOf } from './slot/slot-cursor'
import { insertSlotItems } from './slot/slot-editing'
import { createMathRun } from './text/math-run-props'

registerEquationPaste({ canInsert: fragment => !toEquation(fragment).isEmpty(), insert: insertIntoEquation })

/**
 * Returns the texts and equations of a fragment as one equation, with blanks between paragraphs. Tables, drawings,
 * notes and fields are left out.
 */
function toEquation(fragment: CSelectedFragment): CEquation {
  // Only the temporary equation is built without history. The edits to the document in
  // `insertIntoEquation` stay outside this callback.
  return runWithoutHistory(() => {
    const root = new CMathSlot()
    const paragraphs = fragment.elements.map(({ element }) =>
      isParagraph(element) ? mathItemsOf(element.content).filter(item => !item.isEmpty()) : [],
    )
    // Empty paragraphs are dropped before blanks are added, so "a", an empty paragraph and "b"
    // give "a b" with one blank, not two.
    const filled = paragraphs.filter(items => items.length > 0)
    root.fill(filled.flatMap((items, i) => (i > 0 ? [blankRun(), ...items] : items)))
    root.correctContent()
    return createEquation(root)
  })
}

function blankRun(): CTextRun {
  const run = createMathRun()
  addText(run, ' ')
  return run
}

function mathItemsOf(items: readonly ParagraphItem[]): readonly ParagraphItem[] {
  return items.flatMap(item => {
    // Items come from a copy because the same fragment is converted once for `canInsert` and again
    // for `insert`.
    if (item instanceof CEquation) return item.root.copy({})?.releaseContent() ?? []
    if (isTextRun(item)) return [toMathRun(item)]
    return isItemParent(item) ? mathItemsOf(item.content) : []
  })
}

function toMathRun(run: CTextRun): CTextRun {
  const converted = createMathRun()
  const { pr } = converted
  // The source run's formatting is kept, except that the fonts come from the new math run and the
  // character style is cleared.
  converted.pr = changedRunProps(run.pr, { RFonts: pr.RFonts, RStyle: null }).share()
  converted.fill(run.elements.flatMap(element => converted.math?.convert(element) ?? []))
  return converted
}

function insertIntoEquation(fragment: CSelectedFragment, place: InsertionPlace): void {
  const { run, position, paragraph, container, selects } = place
  const slot = slotOf(run)
  if (!slot) return
  const { root } = toEquation(fragment)
  // Both insertions use this index. With "abcd" split after "b" in run 0, "cd" goes to index 1,
  // then the pasted items go to index 1 and push "cd" behind them.
  const index = slot.content.indexOf(run) + 1
  removeSelection(paragraph)
  addToContent(slot, index, [splitRun(run, position)])
  insertSlotItems(slot, root, index, selects)
  correctContent(paragraph)
  setCurrentElement(container, paragraph.index)
}
