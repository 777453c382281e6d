import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { lazy } from '../../common/base/lazy'
import { mergeIntoOneRun } from '../text/containers/container-editing'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { equationTools } from '../math/math-seams'
import { insertItems, removeItem, replaceItem } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import { moveCursorTo } from '../text/paragraph/content-correction'
import { containerOf } from '../text/paragraph/paragraph-commands'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { ParagraphItem } from '../text/item-contract'
import { CDocColor } from '../text/props/doc-color'
import type { CRunProps } from '../text/props/run-props'
import { runFormatting } from '../text/run/run-changes'
import { textElements } from '../text/run/run-content'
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

/** Four spaces as wide as half a letter: an empty control can be seen and touched. */
const filler = '\u2002'.repeat(4)

const placeholderColor = lazy(() => new CDocColor({ r: 0x80, g: 0x80, b: 0x80 }).share())

/** The name that a new control gives its placeholder. */
export function usualPlaceholder(settings: Readonly<CContentControlSettings>): string {
  const kind = kindOfControl(settings)
  const isForm = settings.form !== undefined
  if (kind === 'comboBox' || kind === 'dropDownList') return usualPartName('LIST', isForm)
  if (kind === 'date') return usualPartName('DATE', isForm)
  return usualPartName(kind === 'equation' ? 'EQUATION' : 'TEXT', isForm)
}

/** The text that asks for input takes the place of what the control holds. */
export function showPlaceholder(control: CInlineContentControl): void {
  const items = placeholderItems(control)
  dropFromContent(control, 0, control.content.length)
  addToContent(control, 0, items)
  controlFields.isPlaceholderShown.set(control, true)
  if (control.selection.isUsed) control.selectAll(1)
  else control.moveCursorToStart()
}

/** What is typed next looks as the control wants it, or else like the placeholder without its colour. */
export function removePlaceholder(control: CInlineContentControl): void {
  if (!control.isPlaceholder()) return
  rememberPlaceholder(control.paragraph, control.settings, control.content)
  if (becomesEquation(control)) return
  const pr = textPropsOf(control)
  controlFields.isPlaceholderShown.set(control, undefined)
  const run = mergeIntoOneRun(control, 'clear')
  runFormatting.set(run, pr)
  control.selection.isUsed = false
  control.moveCursorToStart()
}

/** An equation takes the place of a control that asks for one, and typing goes on in it. False for all other controls. */
function becomesEquation(control: CInlineContentControl): boolean {
  const { paragraph } = control
  return paragraph !== undefined && startEquation(control.settings, paragraph, items => replaceItem(control, items))
}

/** Puts in an equation with the cursor where a control asks for one. False where it asks for something else. */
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

/** What text looks like that a choice writes, or that is typed in an empty control. */
export function textPropsOf(control: CInlineContentControl): Readonly<CRunProps> {
  const { textPr } = control.settings
  if (textPr) return textPr
  const [first] = runsOf(control)
  if (!first) return noRunProps
  return control.isPlaceholder() ? changedRunProps(first.pr, { Color: null, RStyle: null }).share() : first.pr
}

const noDocument = {}
const glossaryAround = (paragraph: CParagraph | undefined) =>
  glossaryOf(containerOf(paragraph?.parent)?.document ?? noDocument)

/** `items` is what the control shows while it asks for a text. The document asks with that again, in all controls that name it. */
export function rememberPlaceholder(
  paragraph: CParagraph | undefined,
  settings: Readonly<CContentControlSettings>,
  items: readonly ParagraphItem[],
): void {
  const { placeholder } = settings
  const glossary = glossaryAround(paragraph)
  if (placeholder === undefined || kindOfControl(settings) === 'picture') return
  if (isFiller(items) || glossary.parts.some(({ props }) => props.name === placeholder)) return
  runWithoutHistory(() =>
    glossary.newDocPart(
      items.flatMap(item => item.copy({}) ?? []),
      placeholder,
    ),
  )
}

/** Nothing but room for a text. */
function isFiller(items: readonly ParagraphItem[]): boolean {
  return items.every(
    item => isTextRun(item) && item.elements.every(({ codePoint }) => codePoint === filler.codePointAt(0)),
  )
}

/** What asks for input: as the document wants it, or else as usual. */
export function itemsToAskWith(
  settings: Readonly<CContentControlSettings>,
  paragraph: CParagraph | undefined,
  pr: Readonly<CRunProps>,
): readonly ParagraphItem[] {
  const glossary = glossaryAround(paragraph)
  const part = glossary.findDocPart(settings.placeholder ?? '')
  if (part && !glossary.isDefaultPlaceholder(part)) return part.items.flatMap(item => item.copy({}) ?? [])
  const text = part ? textOfItems(part.items) : filler
  const look = changedRunProps(pr, { Color: placeholderColor() }).share()
  const equation = kindOfControl(settings) === 'equation' ? equationTools()?.create(text, look) : undefined
  return [equation ?? createPrompt(paragraph, text, look)]
}

/** Other items take the place of all that the paragraph holds. */
export function fillParagraph(paragraph: CParagraph, items: readonly ParagraphItem[]): void {
  for (const item of paragraph.content.slice(0, -1)) removeItem(item)
  insertItems(paragraph, 0, items)
  paragraph.moveCursorToStart()
}

function createPrompt(paragraph: CParagraph | undefined, text: string, look: Readonly<CRunProps>): CTextRun {
  const run = new CTextRun(paragraph)
  run.pr = look
  run.reviewInfo = undefined
  run.fill(textElements(text))
  return run
}

/** The control asks with a text of its own from now on; with an empty one, it only keeps room for a text. */
export function setPlaceholderText(control: CInlineContentControl, text: string): void {
  if (!namePrompt(control, control.paragraph, text, textPropsOf(control))) return
  if (control.isPlaceholder()) showPlaceholder(control)
}

/** False when the control asks with that text already. What it shows stays as it is. */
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
  const name = text === '' ? undefined : glossary.newDocPart([createPrompt(undefined, text, look)]).props.name
  controlFields.placeholder.set(control, name)
  return true
}

function placeholderItems(control: CInlineContentControl): readonly ParagraphItem[] {
  const { settings, paragraph } = control
  if (kindOfControl(settings) !== 'picture') return itemsToAskWith(settings, paragraph, textPropsOf(control))
  const shown = new CTextRun(paragraph)
  shown.fill([createEmptyPicture(control)])
  return [shown]
}
