import { RunElementKind, type Direction } from '../item-contract'
import { compiledRunProps } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import type { CRunElement } from '../run/run-element'
import type { CParagraphEndInfo, CParagraphFieldStackEntry, FieldCharacter } from './layout-records'
import { openMarksOf, runsWithMarks, type LayoutText, type RunPlace, type TextStretch } from './layout-text'

export function isFieldCharacter(element: CRunElement): element is FieldCharacter {
  return element.kind === RunElementKind.FieldChar && 'charKind' in element
}

/** Largest depth of nested fields. Deeper fields are ignored. */
const maxDepth = 64

/** The fields around a place in the text. */
export class CComplexFieldState {
  /** Fields around the place, the innermost last. */
  readonly stack: CParagraphFieldStackEntry[] = []
  /** Number of open fields that are ignored because they are nested too deeply. */
  private skipped = 0

  reset(entries: readonly CParagraphFieldStackEntry[]): void {
    this.stack.length = 0
    this.stack.push(...entries)
  }

  /** Whether content at this place is hidden by any field around it. */
  get isHidden(): boolean {
    return this.isHiddenBy(this.stack.length)
  }

  /** Whether one of the `count` outermost fields hides content at this place. */
  isHiddenBy(count: number): boolean {
    return this.stack.slice(0, count).some(({ field, isInInstruction }) => isInInstruction || field.hidesResult)
  }

  get isInContents(): boolean {
    return this.stack.some(({ field, isInInstruction }) => field.isContents && !isInInstruction)
  }

  /**
   * Called when a walk through the text reaches a field character. Tells the field about it. Marks the character as
   * unused if no field has begun before it, or if its field is nested too deeply.
   */
  onFieldChar(character: FieldCharacter): void {
    const { stack } = this
    const top = stack.at(-1)
    if (character.charKind === 'begin') {
      const isTooDeep = this.skipped > 0 || stack.length >= maxDepth
      if (isTooDeep) this.skipped++
      character.isInUse = character.field !== undefined && !isTooDeep
      if (!character.field || isTooDeep) return
      character.field.addCharacter(character)
      stack.push({ field: character.field, isInInstruction: true })
      return
    }
    character.isInUse = top !== undefined && this.skipped === 0
    if (this.skipped > 0 && character.charKind === 'end') this.skipped--
    if (!top || !character.isInUse) return
    top.field.addCharacter(character)
    stack.pop()
    const around = stack.at(-1)
    if (character.charKind === 'separator') stack.push({ field: top.field, isInInstruction: false })
    else if (around?.isInInstruction) around.field.addNested(top.field)
  }
}

/** Updates the fields around a place when the place moves over a field character, forwards or backwards. */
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
 * Finds the parts of fields that are not shown, and marks their elements. Also marks the runs in tables of contents.
 * Returns the stretches where these marks have changed, and whether the text has field characters at all.
 */
export function hideFieldParts(
  { runs }: LayoutText,
  start: CParagraphEndInfo,
): { readonly changed: readonly TextStretch[]; readonly hasFields: boolean } {
  const changed: TextStretch[] = []
  const state = new CComplexFieldState()
  state.reset(start.fields)
  let { isHidden, isInContents } = state
  let hasFields = false
  runs.forEach((holder, run) => {
    const { elements } = holder
    let touchesContents = isInContents
    for (let position = 0; position < elements.length; position++) {
      const element = elements[position]!
      let isElementHidden = isHidden && element.kind !== RunElementKind.ParagraphEnd
      if (isFieldCharacter(element)) {
        hasFields = true
        state.onFieldChar(element)
        isHidden = state.isHidden
        isInContents = state.isInContents
        touchesContents ||= isInContents
        // A separator can show a result of its own, such as the page number, and a begin character can show a tick box.
        isElementHidden = !(element.getShownText ?? element.drawInline) || state.isHiddenBy(state.stack.length - 1)
      }
      if (element.isHidden === isElementHidden) continue
      holder.putLaidOut(position, element.withHidden(isElementHidden))
      changed.push({ start: { run, position }, end: { run, position: position + 1 } })
    }
    if (holder.isInContents === touchesContents) return
    holder.isInContents = touchesContents
    holder.measuredProps = compiledRunProps(holder)
    changed.push({ start: { run, position: 0 }, end: { run, position: elements.length } })
  })
  return { changed, hasFields }
}

/**
 * Returns the comments, fields and ranges that are open at a place in the text. `start` holds those that are open where
 * the paragraph begins.
 */
export function endInfoAt(
  { content }: CParagraph,
  text: LayoutText,
  end: RunPlace,
  start: CParagraphEndInfo,
  hasFields: boolean,
): CParagraphEndInfo {
  if (!text.hasMarks && !hasFields) return start
  const fields = new CComplexFieldState()
  fields.reset(start.fields)
  const open = openMarksOf(start)
  let index = 0
  for (const { elements } of runsWithMarks(content, open)) {
    const last = index === end.run ? end.position : elements.length
    for (let i = 0; hasFields && i < last; i++) {
      const element = elements[i]!
      if (isFieldCharacter(element)) fields.onFieldChar(element)
    }
    if (index++ >= end.run) break
  }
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
