import { RunElementKind, type IgnoredContent } from '../item-contract'
import { CNoteElement } from './note-references'
import { rulesOf, type CRunElement, type ElementText } from './run-element'
import { isMarkedRemoved } from './run-review'
import type { CTextRun } from './text-run'

/**
 * What extracted text contains for elements other than characters. Text that is marked as removed is always left out.
 */
export interface TextOptions {
  readonly paragraphSeparator?: string
  /** Text after the last paragraph of a cell. */
  readonly cellSeparator?: string
  /** Text after the last paragraph of the last cell in a row. */
  readonly rowSeparator?: string
  readonly lineBreakText?: string
  readonly tabText?: string
  /** Whether notes and the references to them show their numbers in brackets. */
  readonly withNoteNumbers?: boolean
  /** Whether equations add their text. Only false leaves them out. */
  readonly Math?: boolean
}

/** Text that is being collected from several items. */
export interface TextRequest extends TextOptions {
  /** The text so far. Undefined if only text was wanted and something else was found. */
  text: string | undefined
  readonly stopAtNonText?: boolean
}

/** Adds the text of the run to the request. */
export function collectText(run: CTextRun, request: TextRequest): void {
  if (request.text === undefined) return
  if (isMarkedRemoved(run) && !run.holdsEndMark()) return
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

/**
 * Returns the text of the selection, or of the whole run with `all`. Undefined if `textOnly` is set and there is
 * something other than text.
 */
export function getSelectedText(
  run: CTextRun,
  options: TextOptions & { readonly all?: boolean; readonly textOnly?: boolean } = {},
): string | undefined {
  if (isMarkedRemoved(run) && !run.holdsEndMark()) return ''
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

/** Returns the number of a note in brackets. Empty for a note with a custom mark, which is part of the text anyway. */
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

/** Whether the run has no elements before the index `end`, not counting those in `ignored`. */
export function isRunEmpty(run: CTextRun, ignored?: IgnoredContent, end?: number): boolean {
  const elements = end === undefined ? run.elements : run.elements.slice(0, end)
  if (ignored?.removed && isMarkedRemoved(run)) return true
  return ignored ? elements.every(element => isIgnored(element, ignored)) : elements.length === 0
}

function isIgnored(element: CRunElement, ignored: IgnoredContent): boolean {
  if ((element.isPlaceholder && ignored.placeholder) || (element.isHidden && ignored.hidden)) return true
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

/** Whether all elements outside the selection are ignored ones. Without a selection, whether the run is empty. */
export function isRunSelectedAll(run: CTextRun, ignored: IgnoredContent = {}): boolean {
  if (!run.isSelected) return isRunEmpty(run, ignored)
  const [start, end] = run.getSelectedRange()
  return run.elements.every((element, i) => (i >= start && i < end) || isIgnored(element, ignored))
}

/**
 * Deselects anchored drawings at the start of the selection. Returns true if the caller can continue with the next
 * item: nothing is selected here, or the run contains nothing else.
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
