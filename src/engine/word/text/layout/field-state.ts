import { RunElementKind, type Direction, type ParagraphItem } from '../item-contract'
import { isTextRun } from '../paragraph/content-pos'
import type { CParagraph } from '../paragraph/paragraph'
import { isItemParent } from '../paragraph/paragraph-content'
import type { CRunElement } from '../run/run-element'
import type { CParagraphEndInfo, CParagraphFieldStackEntry, FieldCharacter, OpenMarks } from './layout-records'
import type { LayoutText, RunPlace, TextStretch } from './layout-text'

export function isFieldCharacter(element: CRunElement): element is FieldCharacter {
  return element.kind === RunElementKind.FieldChar && 'charKind' in element
}

/** The fields in which a place of the text stands, the innermost last. */
export class CComplexFieldState {
  readonly stack: CParagraphFieldStackEntry[] = []

  reset(entries: readonly CParagraphFieldStackEntry[]): void {
    this.stack.length = 0
    this.stack.push(...entries)
  }

  /** Nothing of what stands here is shown. */
  get isHidden(): boolean {
    return this.stack.some(entry => entry.isInInstruction)
  }

  /** Layout has come to the character: its field learns of it. A character without a partner belongs to no field. */
  onFieldChar(character: FieldCharacter): void {
    const { stack } = this
    const top = stack.at(-1)
    if (character.charKind === 'begin') {
      character.isInUse = character.field !== undefined
      if (!character.field) return
      character.field.takeCharacter(character)
      stack.push({ field: character.field, isInInstruction: true })
      return
    }
    character.isInUse = top !== undefined
    if (!top) return
    top.field.takeCharacter(character)
    stack.pop()
    const around = stack.at(-1)
    if (character.charKind === 'separator') stack.push({ field: top.field, isInInstruction: false })
    else if (around?.isInInstruction) around.field.addNested(top.field)
  }
}

/** Brings the fields around a place up to date when it moves over a field character, forwards or backwards. */
export function updateFieldStack(
  stack: CParagraphFieldStackEntry[],
  direction: Direction,
  { charKind, field }: Pick<FieldCharacter, 'charKind' | 'field'>,
): void {
  if (!field) return
  const index = stack.findLastIndex(entry => entry.field === field)
  const isEntered = charKind === (direction > 0 ? 'begin' : 'end')
  if (isEntered) stack.push({ field, isInInstruction: direction > 0 })
  else if (index < 0) return
  else if (charKind === 'separator') stack[index] = { field, isInInstruction: direction < 0 }
  else stack.splice(index, 1)
}

/**
 * Finds the parts of fields that are not shown, and marks their elements. Answers where this has changed, and whether the
 * text has field characters at all.
 */
export function hideFieldParts(
  { runs }: LayoutText,
  start: CParagraphEndInfo,
): { readonly changed: readonly TextStretch[]; readonly hasFields: boolean } {
  const changed: TextStretch[] = []
  const state = new CComplexFieldState()
  state.reset(start.fields)
  let { isHidden } = state
  let hasFields = false
  runs.forEach(({ elements }, run) => {
    for (let position = 0; position < elements.length; position++) {
      const element = elements[position]!
      let isElementHidden = isHidden && element.kind !== RunElementKind.ParagraphEnd
      if (isFieldCharacter(element)) {
        hasFields = true
        state.onFieldChar(element)
        isHidden = state.isHidden
        // The separator can show a result of its own, such as the number of the page.
        isElementHidden ||= isHidden || !element.getShownText
      }
      if (element.isHidden === isElementHidden) continue
      element.isHidden = isElementHidden
      changed.push({ start: { run, position }, end: { run, position: position + 1 } })
    }
  })
  return { changed, hasFields }
}

/** What is open at the end of a stretch, when `start` is where it begins. */
export function endInfoAfter(
  paragraph: CParagraph,
  text: LayoutText,
  { start: from, end }: TextStretch,
  start: CParagraphEndInfo,
  hasFields: boolean,
): CParagraphEndInfo {
  if (!text.hasMarks && !hasFields) return start
  const fields = new CComplexFieldState()
  fields.reset(start.fields)
  const open: OpenMarks = { comments: new Set(start.comments), fields: new Set(), ranges: new Set(start.ranges) }
  if (hasFields) {
    for (let run = from.run; run <= end.run; run++) {
      const { elements = [] } = text.runs[run] ?? {}
      const last = run === end.run ? end.position : elements.length
      for (let i = run === from.run ? from.position : 0; i < last; i++) {
        const element = elements[i]
        if (element && isFieldCharacter(element)) fields.onFieldChar(element)
      }
    }
  }
  if (text.hasMarks) passMarks(paragraph, from, end, open)
  return { comments: [...open.comments], fields: [...fields.stack], ranges: [...open.ranges] }
}

export function isEndInfoEqual(a: CParagraphEndInfo, b: CParagraphEndInfo): boolean {
  const isSame = <Item>(left: readonly Item[], right: readonly Item[], equal: (x: Item, y: Item) => boolean): boolean =>
    left.length === right.length && left.every((item, i) => equal(item, right[i]!))
  return (
    isSame(a.comments, b.comments, Object.is) &&
    isSame(a.ranges, b.ranges, Object.is) &&
    isSame(a.fields, b.fields, (x, y) => x.field === y.field && x.isInInstruction === y.isInInstruction)
  )
}

/** Tells the marks between two places what is open, in reading order. */
function passMarks(paragraph: CParagraph, from: RunPlace, end: RunPlace, open: OpenMarks): void {
  const isAtStart = from.run === 0 && from.position === 0
  let nextRun = 0
  const pass = (item: ParagraphItem): void => {
    const isPassed = nextRun <= end.run && (nextRun > from.run || isAtStart)
    if (isPassed) item.updateOpenMarks?.(open, 'start')
    if (isTextRun(item)) nextRun++
    else if (isItemParent(item)) item.content.forEach(pass)
    if (isPassed || (nextRun <= end.run && nextRun > from.run)) item.updateOpenMarks?.(open, 'end')
  }
  paragraph.content.forEach(pass)
}
