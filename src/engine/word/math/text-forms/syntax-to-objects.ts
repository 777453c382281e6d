import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import type { ParagraphItem } from '../../text/item-contract'
import { addText } from '../../text/run/run-content'
import type { CTextRun } from '../../text/run/text-run'
import { changeAround } from '../math-revisions'
import { buildMathObject, type CMathObject } from '../objects/math-object'
import { CMathSlot } from '../slot/math-slot'
import { createMathRun, mathPartOf } from '../text/math-run-props'
import { isKept, isText, type MathObjectNode, type MathRow, type MathTextNode } from './syntax-nodes'

/**
 * Creates a slot from a syntax tree. Text and objects keep the formatting of the text from which they were read, or
 * have that of `style`. Objects that the text already contained are copied.
 */
export function createSlotOf(row: MathRow, style?: CTextRun): CMathSlot {
  return runWithoutHistory(() => {
    const slot = slotOf(row, style, new Set())
    slot.correctContent()
    return slot
  })
}

/** Runs from which text was read, as far as their first text has already been created. */
type BegunRuns = Set<CTextRun>

function slotOf(row: MathRow, style: CTextRun | undefined, begun: BegunRuns): CMathSlot {
  const items: ParagraphItem[] = []
  let text: MathTextNode[] = []
  const endRun = (): void => {
    if (text.length > 0) items.push(runOf(text, style, begun))
    text = []
  }
  for (const node of row) {
    if (isText(node)) {
      const last = text.at(-1)
      const looksLike =
        last?.style === node.style && last?.letters === node.letters && last?.isOrdinary === node.isOrdinary
      if (!looksLike) endRun()
      text.push(node)
      continue
    }
    endRun()
    const item = isKept(node) ? node.object.copy({ withReviewInfo: true }) : objectOf(node, style, begun)
    if (item) items.push(item)
  }
  endRun()
  return new CMathSlot().fill(items.length > 0 ? items : [newRun(style)])
}

function runOf(nodes: readonly MathTextNode[], usual: CTextRun | undefined, begun: BegunRuns): CTextRun {
  const { style, letters, isOrdinary } = nodes[0]!
  const run = newRun(style ?? usual, style !== undefined && !begun.has(style))
  if (style) begun.add(style)
  const part = mathPartOf(run)
  if (part && (letters !== undefined || isOrdinary)) {
    const props = part.props.copy()
    if (letters !== undefined) props.sty = letters
    if (isOrdinary) props.nor = true
    part.props = props.share()
  }
  addText(run, nodes.map(({ text }) => text).join(''))
  return run
}

function newRun(style: CTextRun | undefined, hasStart = false): CTextRun {
  return style?.math ? style.createAlike(hasStart) : createMathRun()
}

function objectOf(
  { kind, props, slots, style }: MathObjectNode,
  usual: CTextRun | undefined,
  begun: BegunRuns,
): CMathObject {
  const look = style ?? styleOf(slots) ?? usual
  const object = buildMathObject(kind, {
    props: props?.share(),
    runProps: look?.pr,
    slots: slots.map(slot => slotOf(slot, look, begun)),
  })
  object.reviewInfo = changeAround(object, look?.reviewInfo)
  return object
}

/** Returns the formatting of the first text or object in some rows that has its own. */
function styleOf(rows: readonly MathRow[]): CTextRun | undefined {
  for (const node of rows.flat()) {
    const style = isKept(node) ? undefined : (node.style ?? (isText(node) ? undefined : styleOf(node.slots)))
    if (style) return style
  }
  return undefined
}
