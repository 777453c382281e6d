/*
 * Decides what happens to a block control when text is typed or removed in one of its paragraphs.
 * Whether the placeholder is showing is read from the control's settings each time, not kept here.
 * Before input, the placeholder gives way to an empty run, and after it a temporary control is
 * dissolved. Removal works the other way and brings the placeholder back once the only paragraph
 * left is empty.
 */
import { removeElements } from '../blocks/container-content'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CRunElement } from '../text/run/run-element'
import { CTextRun } from '../text/run/text-run'
import type { RemovalRequest, TypingRules } from '../text/typing/typing-rules'
import type { CBlockContentControl } from './block-control'
import { elementsIn, leaveElements } from './block-elements'
import { isControlDeletable, isControlEditable } from './control-locks'
import { controlFields } from './control-settings'
import {
  fillParagraph,
  hasPlaceholder,
  itemsToAskWith,
  rememberPlaceholder,
  startEquation,
  textPropsIn,
} from './placeholder'

/** Rules for typing in a paragraph inside a block control. */
export class BlockTyping implements TypingRules {
  readonly acceptsText = true
  readonly acceptsItems = true
  private readonly control: CBlockContentControl

  constructor(control: CBlockContentControl) {
    this.control = control
  }

  isPlaceholder(): boolean {
    return this.control.settings.isPlaceholderShown === true
  }

  accept(elements: readonly CRunElement[]): readonly CRunElement[] {
    return elements
  }

  beforeInput(paragraph: CParagraph): void {
    if (!this.isPlaceholder()) return
    const { settings } = this.control
    const container = containerOf(paragraph.parent)
    // The properties and the placeholder's items are taken from the paragraph now, because the
    // steps below replace its content.
    const pr = textPropsIn(settings, paragraph)
    rememberPlaceholder(paragraph, settings, paragraph.content.slice(0, -1))
    // Only the paragraph that gets the input stays. Going from the last element to the first, a
    // removal doesn't shift those still to be removed.
    for (const element of this.elementsAround(paragraph).toReversed()) {
      if (container && element !== paragraph) removeElements(container, element.index)
    }
    // If this starts an equation, the control is dissolved and gets no text run.
    if (startEquation(settings, paragraph, items => fillParagraph(paragraph, items))) return leaveElements(this.control)
    const run = new CTextRun(paragraph)
    run.pr = pr
    fillParagraph(paragraph, [run])
    controlFields.isPlaceholderShown.set(this.control, undefined)
  }

  afterInput(): void {
    const { settings } = this.control
    // Forms outlive their first input even if they are marked as temporary.
    if (settings.isTemporary && !settings.form) leaveElements(this.control)
  }

  /**
   * Can return true without changing anything: a shown placeholder outside of control editing
   * stays as it is. During control editing, the control goes if its lock allows it, and its
   * paragraphs are emptied, but other elements keep their content.
   */
  remove({ isForInput }: RemovalRequest): boolean {
    const { control } = this
    const elements = elementsIn(control)
    const document = containerOf(elements[0]?.parent)?.document
    if (!this.isPlaceholder() || (isForInput && !document?.isEditingControls)) return false
    if (document?.isEditingControls && isControlDeletable(control.settings)) {
      leaveElements(control)
      for (const element of elements) if (isParagraph(element)) fillParagraph(element, [])
    }
    return true
  }

  afterRemoval({ isForInput }: RemovalRequest, hasChanged: boolean, paragraph: CParagraph): void {
    const { settings } = this.control
    const isEmptied = hasChanged && !isForInput && paragraph.isEmpty() && this.elementsAround(paragraph).length === 1
    if (!isEmptied || !hasPlaceholder(settings, paragraph) || !isControlEditable(settings)) return
    fillParagraph(paragraph, itemsToAskWith(settings, paragraph, textPropsIn(settings, paragraph)))
    controlFields.isPlaceholderShown.set(this.control, true)
  }

  /** Returns the elements of the control, which follow each other in the text. */
  private elementsAround(paragraph: CParagraph) {
    const { content = [] } = containerOf(paragraph.parent) ?? {}
    const isInside = (index: number): boolean => content[index]?.controls.includes(this.control) === true
    // With the paragraph at 4 and the control also around 3 and 5, this ends at 3 and 6, so the
    // slice has three elements. Past either end of the text, `isInside` is false, which stops the
    // loops.
    let [first, end] = [paragraph.index, paragraph.index + 1]
    while (isInside(first - 1)) first--
    while (isInside(end)) end++
    return content.slice(first, end)
  }
}
