import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { lazy } from '../../common/base/lazy'
import { translate } from '../../common/base/translate'
import { mergeIntoOneRun } from '../text/containers/container-editing'
import { addToContent, dropFromContent } from '../text/containers/container-items'
import { equationTools } from '../math/math-seams'
import { replaceItem } from '../text/containers/item-rows'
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
import { controlFields, kindOfControl, type CContentControlSettings } from './control-settings'
import type { CInlineContentControl } from './inline-control'
import { createEmptyPicture } from './picture-form'

const prefix = 'DefaultPlaceholder_'

/** The texts that ask for input where a document has no others, by the names that documents give them. */
const usualTexts: ReadonlyMap<string, string> = new Map([
  [`${prefix}TEXT`, 'Your text here'],
  [`${prefix}LIST`, 'Choose an item'],
  [`${prefix}DATE`, 'Enter a date'],
  [`${prefix}EQUATION`, 'Type equation here'],
  [`${prefix}FORM_TEXT`, 'Your text here'],
  [`${prefix}FORM_LIST`, 'Choose an item'],
  [`${prefix}FORM_DATE`, 'Enter a date'],
  [`${prefix}FORM_SIGNATURE`, 'Signature'],
])

/** Four spaces as wide as half a letter: an empty control can be seen and touched. */
const filler = '\u2002'.repeat(4)

const placeholderColor = lazy(() => new CDocColor({ r: 0x80, g: 0x80, b: 0x80 }).share())

/** The name that a new control gives its placeholder. */
export function usualPlaceholder(settings: Readonly<CContentControlSettings>): string {
  const kind = kindOfControl(settings)
  const ofForm = settings.form ? 'FORM_' : ''
  if (kind === 'comboBox' || kind === 'dropDownList') return `${prefix}${ofForm}LIST`
  if (kind === 'date') return `${prefix}${ofForm}DATE`
  return kind === 'equation' ? `${prefix}EQUATION` : `${prefix}${ofForm}TEXT`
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
/** What documents ask with, by the names that they have for it. It stands in the file, too, where nobody reads it. */
const knownTexts = new WeakMap<object, Map<string, readonly ParagraphItem[]>>()

const documentAround = (paragraph: CParagraph | undefined) => containerOf(paragraph?.parent)?.document

/** `items` is what the control shows in the document of the paragraph while it asks for a text. */
export function rememberPlaceholder(
  paragraph: CParagraph | undefined,
  settings: Readonly<CContentControlSettings>,
  items: readonly ParagraphItem[],
): void {
  const { placeholder } = settings
  const document = documentAround(paragraph)
  if (!document || placeholder === undefined || kindOfControl(settings) === 'picture') return
  const texts = knownTexts.get(document) ?? new Map<string, readonly ParagraphItem[]>()
  if (texts.has(placeholder)) return
  texts.set(
    placeholder,
    runWithoutHistory(() => items.flatMap(item => item.copy({}) ?? [])),
  )
  knownTexts.set(document, texts)
}

/** What asks for input: as the document has done it so far, or else as usual. */
export function itemsToAskWith(
  settings: Readonly<CContentControlSettings>,
  paragraph: CParagraph | undefined,
  pr: Readonly<CRunProps>,
): readonly ParagraphItem[] {
  const { placeholder = '' } = settings
  const own = knownTexts.get(documentAround(paragraph) ?? noDocument)?.get(placeholder) ?? []
  if (own.length > 0) return own.flatMap(item => item.copy({}) ?? [])
  const usual = usualTexts.get(placeholder)
  const text = usual === undefined ? filler : translate(usual)
  const look = changedRunProps(pr, { Color: placeholderColor() }).share()
  const equation = kindOfControl(settings) === 'equation' ? equationTools()?.create(text, look) : undefined
  if (equation) return [equation]
  const run = new CTextRun(paragraph)
  run.pr = look
  run.reviewInfo = undefined
  run.fill(textElements(text))
  return [run]
}

function placeholderItems(control: CInlineContentControl): readonly ParagraphItem[] {
  const { settings, paragraph } = control
  if (kindOfControl(settings) !== 'picture') return itemsToAskWith(settings, paragraph, textPropsOf(control))
  const shown = new CTextRun(paragraph)
  shown.fill([createEmptyPicture(control)])
  return [shown]
}
