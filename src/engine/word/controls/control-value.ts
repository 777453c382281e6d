import { mergeIntoOneRun } from '../text/containers/container-editing'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { BreakKind, RunElementKind, type ItemParent } from '../text/item-contract'
import { moveMarksOutOf } from '../text/marks/reaching-marks'
import { runsOf } from '../text/paragraph/paragraph-content'
import { ReviewType } from '../text/props/review-info'
import { allFonts } from '../text/props/run-fonts'
import type { CRunProps } from '../text/props/run-props'
import { runFormatting, runReviewInfo } from '../text/run/run-changes'
import { addText, textElements } from '../text/run/run-content'
import type { CRunElement } from '../text/run/run-element'
import { isTracked } from '../text/run/run-review'
import { CRunBreak } from '../text/run/simple-elements'
import { CTextRun } from '../text/run/text-run'
import { controlFields } from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { removePlaceholder, showPlaceholder, textPropsOf } from './placeholder'
import { markContentRemoved } from './tracked-removal'

/** Returns the text of a control. Empty if it shows its placeholder. */
export function textOfControl(control: CInlineContentControl): string {
  return control.isPlaceholder() ? '' : writtenText(control)
}

/** Returns the characters, tabs and line breaks of a text, without those that are marked as removed. */
export const writtenText = (holder: ItemParent): string =>
  [...runsOf(holder)]
    .filter(run => run.reviewType !== ReviewType.Removed)
    .flatMap(({ elements }) => elements.map(characterOf))
    .join('')

function characterOf(element: CRunElement): string {
  if (element.codePoint !== undefined) return String.fromCodePoint(element.codePoint)
  if (element.kind === RunElementKind.Tab) return '\t'
  return element instanceof CRunBreak && element.breakKind === BreakKind.Line ? '\n' : ''
}

/**
 * Replaces the text of a control as if the user had chosen it. An empty text shows the placeholder. While changes are
 * tracked, the old text stays and is marked as removed.
 */
export function setControlText(control: CInlineContentControl, text: string, font?: string): void {
  if (text === '' && control.isPlaceholder()) return showPlaceholder(control)
  const pr = withFont(textPropsOf(control), font)
  removePlaceholder(control)
  if (text === '') return showPlaceholder(control)
  if (isTracked(control.paragraph)) return writeTracked(control, text, pr)
  moveMarksOutOf(control)
  const run = mergeIntoOneRun(control, 'keepFormatting')
  runFormatting.set(run, pr)
  addText(run, text)
}

/** Updates the state of a check box to match its text, for example after a tracked tap was rejected. */
export function followSymbol(control: CInlineContentControl): void {
  const { checkBox } = control.settings
  const text = checkBox && textOfControl(control)
  if (!checkBox || text === checkBox.symbol) return
  const other = checkBox.copy()
  other.checked = !checkBox.checked
  if (text === other.symbol) controlFields.checkBox.set(control, other.share())
}

function withFont(pr: Readonly<CRunProps>, font: string | undefined): Readonly<CRunProps> {
  if (font === undefined || font === '') return pr
  const changed = pr.copy()
  changed.RFonts = allFonts(font)
  return changed.share()
}

function writeTracked(control: CInlineContentControl, text: string, pr: Readonly<CRunProps>): void {
  markContentRemoved(control)
  const run = new CTextRun(control.paragraph)
  run.pr = pr
  run.fill(textElements(text))
  addToContent(control, 0, [run])
  control.textForm?.trimToLimit()
  forgetReturn(control, run)
}

/** Removes the marks of a tracked change if a user has restored the text that the same user had removed. */
function forgetReturn(control: CInlineContentControl, added: CTextRun): void {
  const [, removed, ...others] = [...runsOf(control)]
  if (!removed || others.length > 0 || removed.reviewType !== ReviewType.Removed) return
  const isOwn = removed.reviewInfo?.isCurrentUser() === true && added.reviewInfo?.isCurrentUser() === true
  if (!isOwn || plainText(removed) !== plainText(added)) return
  dropFromContent(control, control.content.indexOf(removed))
  runReviewInfo.set(added, undefined)
}

const plainText = ({ elements }: CTextRun): string =>
  elements.map(({ codePoint = 0 }) => String.fromCodePoint(codePoint)).join('')
