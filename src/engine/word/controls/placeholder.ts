import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { lazy } from '../../common/base/lazy'
import { mergeIntoOneRun } from '../text/containers/container-editing'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { equationTools } from '../math/math-seams'
import { insertItems, removeItem, replaceItem } from '../text/containers/item-rows'
import { moveMarksOutOf } from '../text/marks/reaching-marks'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { ParagraphItem } from '../text/item-contract'
import { CDocColor } from '../text/props/doc-color'
import type { CRunProps } from '../text/props/run-props'
import { runFormatting } from '../text/run/run-changes'
import { textElements } from '../text/run/run-content'
import type { CRunElement } from '../text/run/run-element'
import { changedRunProps } from '../text/run/run-formatting'
import { noRunProps } from '../text/run/recorded-run-props'
import { CTextRun } from '../text/run/text-run'
import {
  controlFields,
  kindOfControl,
  type CContentControlSettings,
  type ControlWithSettings,
} from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { glossaryOf, textOfItems, usualPartName } from './doc-part-store'
import { createEmptyPicture } from './picture-form'
import { keepsRemovedContent, markContentRemoved } from './tracked-removal'

const placeholderColor = lazy(() => new CDocColor({ r: 0x80, g: 0x80, b: 0x80 }).share())

/** Returns the name of the placeholder text for a new control. */
export function usualPlaceholder(settings: Readonly<CContentControlSettings>): string {
  const kind = kindOfControl(settings)
  const isForm = settings.form !== undefined
  if (kind === 'comboBox' || kind === 'dropDownList') return usualPartName('LIST', isForm)
  if (kind === 'date') return usualPartName('DATE', isForm)
  return usualPartName(kind === 'equation' ? 'EQUATION' : 'TEXT', isForm)
}

/**
 * Replaces the content of a control with its placeholder. While changes are tracked, the content stays and is marked as
 * removed, and there is no placeholder.
 */
export function showPlaceholder(control: CInlineContentControl): void {
  const items = placeholderItems(control)
  if (keepsRemovedContent(control)) {
    markContentRemoved(control)
    if (!control.isEmpty()) return
  }
  moveMarksOutOf(control)
  dropFromContent(control, 0, control.content.length)
  addToContent(control, 0, items)
  controlFields.isPlaceholderShown.set(control, true)
  if (control.selection.isUsed) control.selectAll(1)
  else control.moveCursorToStart()
}

/**
 * Removes the placeholder of a control before text is typed. The new text has the formatting of the control, or that of
 * the placeholder without its colour.
 */
export function removePlaceholder(control: CInlineContentControl): void {
  if (!control.isPlaceholder()) return
  rememberPlaceholder(control.paragraph, control.settings, control.content)
  if (becomesEquation(control)) return
  const pr = textPropsOf(control)
  controlFields.isPlaceholderShown.set(control, undefined)
  moveMarksOutOf(control)
  const run = mergeIntoOneRun(control, 'clear')
  runFormatting.set(run, pr)
  control.selection.isUsed = false
  control.moveCursorToStart()
}

/**
 * Replaces a control for equations with an empty equation that contains the cursor. Returns false for all other
 * controls.
 */
function becomesEquation(control: CInlineContentControl): boolean {
  const { paragraph } = control
  return paragraph !== undefined && startEquation(control.settings, paragraph, items => replaceItem(control, items))
}

/**
 * Creates an empty equation for a control and moves the cursor into it. `putIn` inserts it. Returns false if the
 * control isn't for equations.
 */
export function startEquation(
  settings: Readonly<CContentControlSettings>,
  paragraph: CParagraph,
  putIn: (items: readonly ParagraphItem[]) => void,
): boolean {
  const equation = kindOfControl(settings) === 'equation' ? equationTools()?.create('') : undefined
  if (!equation) return false
  putIn([equation])
  const [run] = runsOf(equation)
  if (run) moveCursorTo(paragraph, { run, position: 0 })
  return true
}

/** Returns the formatting of text that is typed into an empty control or written when the user chooses something. */
export function textPropsOf(control: CInlineContentControl): Readonly<CRunProps> {
  return textPropsIn(control.settings, control)
}

/** Returns the formatting of text that is typed into a control, whose content `holder` has. */
export function textPropsIn(
  { textPr, isPlaceholderShown }: Readonly<CContentControlSettings>,
  holder: CInlineContentControl | CParagraph,
): Readonly<CRunProps> {
  if (textPr) return textPr
  const [first] = runsOf(holder)
  if (!first) return noRunProps
  return isPlaceholderShown ? changedRunProps(first.pr, { Color: null, RStyle: null }).share() : first.pr
}

const noDocument = {}
const glossaryAround = (paragraph: CParagraph | undefined) =>
  glossaryOf(containerOf(paragraph?.parent)?.document ?? noDocument)

/**
 * Stores the placeholder that a control shows in the document, so that all controls with the same placeholder name can
 * show it again.
 */
export function rememberPlaceholder(
  paragraph: CParagraph | undefined,
  settings: Readonly<CContentControlSettings>,
  items: readonly ParagraphItem[],
): void {
  const { placeholder } = settings
  const glossary = glossaryAround(paragraph)
  if (placeholder === undefined || kindOfControl(settings) === 'picture') return
  if (textOfItems(items).trim() === '' || glossary.findDocPart(placeholder)) return
  runWithoutHistory(() =>
    glossary.newDocPart(
      items.flatMap(item => item.copy({}) ?? []),
      placeholder,
    ),
  )
}

/** Whether the document has the placeholder that a control names. */
export function hasPlaceholder(
  { placeholder = '' }: Readonly<CContentControlSettings>,
  paragraph: CParagraph | undefined,
): boolean {
  return glossaryAround(paragraph).findDocPart(placeholder) !== undefined
}

/** What an empty control in a line shows if the document has no placeholder for it. */
const wideSpaces = '\u2002'.repeat(4)

/** Whether a control shows wide spaces because the document has no placeholder for it, so that nobody sees it. */
export function showsWideSpaces({ settings, paragraph, content }: CInlineContentControl): boolean {
  return !hasPlaceholder(settings, paragraph) && /^\u2002+$/.test(textOfItems(content))
}

/**
 * Returns the placeholder of a control: the one from the document, or else wide spaces. In a form, it looks like the text
 * of the form, but is grey, and is no longer than the form allows.
 */
export function itemsToAskWith(
  settings: Readonly<CContentControlSettings>,
  paragraph: CParagraph | undefined,
  pr: Readonly<CRunProps>,
): readonly ParagraphItem[] {
  const glossary = glossaryAround(paragraph)
  const part = glossary.findDocPart(settings.placeholder ?? '')
  const look = changedRunProps(pr, { Color: placeholderColor() }).share()
  if (part && settings.form) {
    const elements = [...runsOf({ content: part.items })].flatMap(run => run.elements.map(element => element.copy()))
    const { maxCharacters = 0 } = settings.textForm ?? {}
    return [createPrompt(paragraph, maxCharacters > 0 ? elements.slice(0, maxCharacters) : elements, look)]
  }
  if (part && !glossary.isDefaultPlaceholder(part)) return part.items.flatMap(item => item.copy({}) ?? [])
  const text = part ? textOfItems(part.items) : wideSpaces
  const equation = kindOfControl(settings) === 'equation' ? equationTools()?.create(text, look) : undefined
  return [equation ?? createPrompt(paragraph, textElements(text), look)]
}

/** Replaces the whole content of a paragraph. */
export function fillParagraph(paragraph: CParagraph, items: readonly ParagraphItem[]): void {
  for (const item of paragraph.content.slice(0, -1)) removeItem(item)
  insertItems(paragraph, 0, items)
  paragraph.moveCursorToStart()
}

function createPrompt(
  paragraph: CParagraph | undefined,
  elements: readonly CRunElement[],
  look: Readonly<CRunProps>,
): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = look
  run.reviewInfo = undefined
  run.fill(elements)
  return run
}

/** Changes the placeholder text of a control. If `text` is empty, the control has none. */
export function setPlaceholderText(control: CInlineContentControl, text: string): void {
  if (!namePrompt(control, control.paragraph, text, textPropsOf(control))) return
  if (control.isPlaceholder()) showPlaceholder(control)
}

/**
 * Gives a control another placeholder text, without changing what it shows now. Returns false if it has this text
 * already.
 */
export function namePrompt(
  control: ControlWithSettings,
  paragraph: CParagraph | undefined,
  text: string,
  pr: Readonly<CRunProps>,
): boolean {
  const glossary = glossaryAround(paragraph)
  const { placeholder } = control.settings
  const part = placeholder === undefined ? undefined : glossary.findDocPart(placeholder)
  if (part && textOfItems(part.items) === text) return false
  const look = changedRunProps(pr, { Color: placeholderColor() }).share()
  const name =
    text === '' ? undefined : glossary.newDocPart([createPrompt(undefined, textElements(text), look)]).props.name
  controlFields.placeholder.set(control, name)
  return true
}

function placeholderItems(control: CInlineContentControl): readonly ParagraphItem[] {
  const { settings, paragraph } = control
  if (kindOfControl(settings) !== 'picture') return itemsToAskWith(settings, paragraph, textPropsOf(control))
  const shown = new CTextRun(paragraph)
  shown.reviewInfo = undefined
  shown.fill([createEmptyPicture(control)])
  return [shown]
}
