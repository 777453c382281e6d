import { RunElementKind, type IgnoredContent } from '../item-contract'
import { ReviewType } from '../props/review-info'
import { CNoteElement } from './note-references'
import { rulesOf, type CRunElement, type ElementText } from './run-element'
import type { CTextRun } from './text-run'

/** What stands in extracted text for elements that are no characters. */
export interface TextOptions {
  readonly paragraphSeparator?: string
  /** Behind the last paragraph of a cell. */
  readonly cellSeparator?: string
  /** Behind the last paragraph of the last cell of a row. */
  readonly rowSeparator?: string
  readonly lineBreakText?: string
  readonly tabText?: string
  /** What was taken out while changes were tracked is left out. */
  readonly withoutRemoved?: boolean
  /** Notes and the references to them show their numbers in brackets. */
  readonly withNoteNumbers?: boolean
  /** False: equations add nothing. */
  readonly Math?: boolean
}

/** Text that is being collected from a row of items. */
export interface TextRequest extends TextOptions {
  /** Undefined when only text was wanted and something else was met. */
  text: string | undefined
  readonly stopAtNonText?: boolean
}

/** Adds the text of the run to what the request has collected. */
export function collectText(run: CTextRun, request: TextRequest): void {
  if (request.text === undefined) return
  if (request.withoutRemoved && run.reviewType === ReviewType.Removed && !run.holdsEndMark()) return
  let { text } = request
  for (const element of run.elements) {
    const rules = rulesOf(element)
    if (request.stopAtNonText && rules.endsText) {
      request.text = undefined
      return
    }
    text += textOf(run, element, rules.text, request, ' ')
  }
  request.text = text
}

/** Of the selection, or of the whole run. Undefined when `textOnly` is set and something else stands in it. */
export function getSelectedText(
  run: CTextRun,
  options: TextOptions & { readonly all?: boolean; readonly textOnly?: boolean } = {},
): string | undefined {
  const [start, end] = run.getSelectedRange(options.all)
  let text = ''
  for (let i = start; i < end; i++) {
    const element = run.elements[i]
    if (!element) break
    const rules = rulesOf(element)
    if (options.textOnly && rules.endsSelectedText) return undefined
    text += textOf(run, element, rules.selectedText ?? rules.text, options, '\r')
  }
  return text
}

function textOf(
  run: CTextRun,
  element: CRunElement,
  kind: ElementText,
  options: TextOptions,
  defaultLineBreak: string,
): string {
  switch (kind) {
    case 'character':
      return String.fromCodePoint(element.codePoint ?? 0)
    case 'space':
      return ' '
    case 'tab':
      return options.tabText ?? ' '
    case 'lineBreak':
      return options.lineBreakText ?? defaultLineBreak
    case 'paragraphEnd':
      return paragraphEndText(run, options)
    case 'nothing':
      return options.withNoteNumbers ? noteNumberText(element) : ''
  }
}

/** A mark in the place of a number stands in the text anyway. */
function noteNumberText(element: CRunElement): string {
  const number = element instanceof CNoteElement ? element.getShownText() : ''
  return number && `[${number}]`
}

function paragraphEndText(run: CTextRun, options: TextOptions): string {
  const { paragraph } = run
  const isLastOfRow = paragraph?.next ? undefined : paragraph?.parent?.isLastCellOfRow()
  if (isLastOfRow === undefined) return options.paragraphSeparator ?? '\r\n'
  return isLastOfRow ? (options.rowSeparator ?? '\r\n') : (options.cellSeparator ?? '\t')
}

/** Without `ignored`: the run has no elements. */
export function isRunEmpty(run: CTextRun, ignored?: IgnoredContent): boolean {
  const { elements } = run
  return ignored ? elements.every(element => isIgnored(element, ignored)) : elements.length === 0
}

function isIgnored(element: CRunElement, ignored: IgnoredContent): boolean {
  if (element.isPlaceholder && ignored.placeholder) return true
  switch (element.kind) {
    case RunElementKind.Drawing:
      return ignored.drawings === true || (ignored.anchoredDrawings === true && !element.isInline)
    case RunElementKind.ParagraphEnd:
    case RunElementKind.MoveMark:
      return ignored.endMark === true
    case RunElementKind.Break:
      return ignored.lineBreaks === true
    case RunElementKind.FieldChar:
    case RunElementKind.InstructionText:
      return ignored.fields === true
    case RunElementKind.Space:
      return ignored.spaces === true
    case RunElementKind.Tab:
      return ignored.tabs === true
    default:
      return false
  }
}

/** Nothing but what is ignored stands outside the selection. Without a selection: the run is empty. */
export function isRunSelectedAll(run: CTextRun, ignored: IgnoredContent = {}): boolean {
  if (!run.isSelected) return isRunEmpty(run, ignored)
  const [start, end] = run.getSelectedRange()
  return run.elements.every((element, i) => (i >= start && i < end) || isIgnored(element, ignored))
}

/**
 * Takes anchored drawings out of the selection where it begins. True when nothing else stands in the run, from its start
 * to its end, so that the next item can go on.
 */
export function skipAnchorsInSelection(run: CTextRun): boolean {
  if (!run.isSelected || isRunEmpty(run, { anchoredDrawings: true })) return true
  const isForward = run.selectionStart <= run.selectionEnd
  const [start, end] = run.getSelectedRange()
  for (let i = 0; i < end; i++) {
    const element = run.elements[i]
    if (element?.kind !== RunElementKind.Drawing || element.isInline) return false
    if (i >= start) run.select(isForward ? i + 1 : run.selectionStart, isForward ? run.selectionEnd : i + 1)
  }
  return end === run.elements.length
}
