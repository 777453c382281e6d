import { history } from '../../common/base/history/history'
import { ActionDescription } from '../../common/base/history/zyl-dfh'
import type { InputKind, TextAroundCaret, TextInputTarget } from '../../common/input/text-input/input-target'
import type { ViewPort } from '../../common/page/view-port'
import type { PageRect } from '../text/block-element'
import { ownTextAround } from '../text/containers/item-rows'
import { BreakKind, RunElementKind } from '../text/item-contract'
import { typingRulesOf } from '../text/typing/typing-rules'
import type { CAsYouTypeCorrector } from '../text/typing/as-you-type-corrector'
import { CRunBreak } from '../text/run/simple-elements'
import { setContentPos } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { getContentPos, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { selectionRects } from '../text/cursor/selection-shapes'
import { contentPosOf, cursorPlace, elementBefore, placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { CBlockContainer } from './block-container'
import { getCurrentContainer, getCurrentParagraph } from './container-cursor'
import { editedText, isSelectionUse } from './container-selection'
import { replaceAroundCaret } from './replace-around-caret'
import { textBefore, textBehind } from './text-around'
import { transformOf } from './text-transform'
import { directionOfArrow, type KeyPress } from './text-keys'
import { TypedText } from './typed-text'

interface ContainerInputOptions {
  /** Returns the container with the caret, or undefined if nothing can be typed. */
  current(): CBlockContainer | undefined
  /**
   * Runs a command of the user as one undo step: checks the rights and updates the layout and the drawing. Returns
   * false if it was refused.
   */
  runUndoStep(description: number, step: () => void): boolean
  /**
   * Types text while no text contains the caret, for example into a selected drawing, and moves the caret there.
   * Returns false if this was refused.
   */
  typeFirst?(description: number, text: string): boolean
  /**
   * Whether text beside the caret can be removed. Lengths are in UTF-16 units. If missing, text can be removed wherever
   * it can be typed.
   */
  mayRemoveAround?(before: number, after: number): boolean
  keyDown?(press: KeyPress): boolean
  /**
   * Removes a selection where nothing can be typed, such as in a list of choices. Returns false if there is no such
   * selection.
   */
  readonly removeChosen?: () => boolean
  readonly corrector?: CAsYouTypeCorrector
}

/**
 * Inserts text from the keyboard at the caret, whatever kind of text contains it. Soft keyboards can also change words
 * that are already there.
 */
export class ContainerInput implements TextInputTarget {
  private readonly options: ContainerInputOptions
  /** Identifies all changes that are made while text is composed, so that they become one undo step. */
  private composing: object | undefined = undefined
  /** View that underlines the composed text. The caret can already be elsewhere when the composition ends. */
  private underliningView: ViewPort | undefined
  private readonly typed = new TypedText()

  constructor(options: ContainerInputOptions) {
    this.options = options
  }

  inputKind(): InputKind {
    return this.options.current() ? 'text' : 'none'
  }

  keyDown(press: KeyPress): boolean {
    const container = this.options.current()
    const paragraph = container && getCurrentParagraph(container)
    const isTaken = this.options.keyDown?.(press) ?? false
    if (isTaken && paragraph && (press.key === 'Enter' || press.key === 'Tab')) this.endWord(container, paragraph)
    return isTaken
  }

  textAroundCaret(max: number): TextAroundCaret {
    const container = this.options.current()
    const first = container && getCurrentParagraph(container, { inSelection: 'first' })
    const last = container && getCurrentParagraph(container, { inSelection: 'last' })
    if (!first || !last) return { before: '', after: '' }
    const hasSelection = isSelectionUse(container)
    const isOfText = hasSelection && editedText(container) !== undefined
    const edge = (paragraph: CParagraph, side: 0 | 1): TextPlace | undefined =>
      placeAt(paragraph, isOfText ? selectionEnds(paragraph)[side] : getContentPos(paragraph))
    const [start, end] = [edge(first, 0), edge(last, 1)]
    const direction = directionOfArrow(container, 'ArrowLeft') === 1 ? { isRightToLeft: true } : undefined
    // Typed text replaces the placeholder.
    if (start && typingRulesOf(start.run)?.isPlaceholder()) return { before: '', after: '', hasSelection, ...direction }
    return {
      before: start ? textBefore(start, max).text : '',
      after: end ? textBehind(end, max).text : '',
      hasSelection,
      ...direction,
    }
  }

  textPassed(length: number): string {
    const container = this.options.current()
    const paragraph = container && getCurrentParagraph(container)
    const place =
      paragraph && placeAt(paragraph, getContentPos(paragraph, paragraph.selection.isUsed ? 'selectionEnd' : 'cursor'))
    if (!place) return ''
    return (length < 0 ? textBefore(place, -length) : textBehind(place, length)).passed
  }

  replaceAroundCaret(before: number, after: number, text: string, composing: number): void {
    const { current, runUndoStep, typeFirst } = this.options
    const container = current()
    if (!container && (text === '' || !typeFirst)) return
    if (text === '' && this.options.removeChosen?.()) return
    if (before + after > 0 && this.options.mayRemoveAround?.(before, after) === false) return
    if (composing > 0) this.composing ??= {}
    const isComposed = this.composing !== undefined
    const { heldStep } = history
    if (isComposed) history.heldStep = this.composing
    const description = isComposed ? ActionDescription.ComposeText : descriptionOf(text)
    let isDone: boolean | undefined
    try {
      isDone = container
        ? runUndoStep(description, () => {
            // If several notes are selected, the text is typed into the first one.
            const target = current() ?? container
            replaceAroundCaret(target, before, after, text)
          })
        : typeFirst?.(description, text)
    } finally {
      history.heldStep = heldStep
    }
    const typedInto = current() ?? container
    if (!typedInto) return
    this.showComposed(typedInto, composing)
    if (isDone) this.typed.add(typedInto, before, text)
    if (!isComposed) this.correctTyped()
  }

  endComposition(): void {
    if (this.stopComposing()) this.correctTyped()
  }

  /**
   * Ends the composition and keeps its text. Nothing is corrected, because the next undo would only revert a correction
   * that the user has never seen.
   */
  acceptComposed(): void {
    if (this.stopComposing()) this.typed.forget()
  }

  private stopComposing(): boolean {
    if (!this.composing) return false
    this.composing = undefined
    this.underliningView?.setComposedText([])
    return true
  }

  private correctTyped(): void {
    const { corrector, runUndoStep } = this.options
    this.typed.correct(typed => {
      const holder = ownTextAround(typed.run)
      if (holder) holder.correctTyped?.(typed, step => void runUndoStep(ActionDescription.CorrectTypedText, step))
      else corrector?.runAutoCorrect(typed)
    })
  }

  /** Corrects the word before a tab, a break or a new paragraph that a key has inserted. */
  private endWord(container: CBlockContainer, paragraph: CParagraph): void {
    const { corrector } = this.options
    const current = getCurrentParagraph(container)
    const end = endRunOf(paragraph)
    if (current !== paragraph) {
      if (current?.previous !== paragraph || !end) return
      const mark = { run: end, position: end.lastPosition }
      const last = elementBefore(mark)
      // A page break at the end of the document also begins a new paragraph.
      const isBreak = last?.element instanceof CRunBreak && last.element.breakKind !== BreakKind.Line
      corrector?.runAutoCorrect(isBreak ? last : mark)
      return
    }
    const place = cursorPlace(paragraph)
    const typed = place && elementBefore(place)
    const isPutIn = typed?.element.kind === RunElementKind.Tab || typed?.element.kind === RunElementKind.Break
    if (isPutIn) corrector?.runAutoCorrect(typed)
  }

  /** Underlines the last `length` characters before the caret. */
  private showComposed(container: CBlockContainer, length: number): void {
    const text = getCurrentContainer(container)
    const { viewPort } = text
    if (!viewPort) return
    const paragraph = length > 0 ? getCurrentParagraph(container) : undefined
    const end = paragraph && getContentPos(paragraph)
    const place = paragraph && end && placeAt(paragraph, end)
    const start = place && contentPosOf(textBefore(place, length).place)
    const rects: PageRect[] = []
    if (paragraph && end && start) {
      // The underline covers the same area as a selection.
      setSelectionContentPos(paragraph, start, end)
      for (const part of paragraph.parts.keys()) rects.push(...selectionRects(paragraph, part))
      paragraph.removeSelection()
      setContentPos(paragraph, end, { isExact: true })
    }
    viewPort.setComposedText(rects, transformOf(text))
    this.underliningView = viewPort
  }
}

function descriptionOf(text: string): number {
  if (text === ' ') return ActionDescription.TypeSpace
  return text === '\t' ? ActionDescription.TypeTab : ActionDescription.TypeText
}
