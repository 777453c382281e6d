import { addToContent } from '../text/containers/container-items'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { insertItems, partRun } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf, takeContentItems } from '../text/paragraph/paragraph-content'
import { addAtCursor } from '../text/typing/typing'
import {
  CComplexFormProps,
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CFormProps,
  CTextFormProps,
} from './control-kinds'
import { CContentControlSettings, type ControlKind } from './control-settings'
import { setControlText } from './control-value'
import { CInlineContentControl } from './inline-control'
import { setPlaceholderText, usualPlaceholder } from './placeholder'

export interface NewControl {
  readonly kind: ControlKind
  /** Name that is shown to the user. */
  readonly alias?: string
  /** Text that asks for input. If missing, the usual text for this kind is used. */
  readonly placeholder?: string
  /** Items of a combo box or drop-down list. */
  readonly items?: readonly string[]
  /** Makes the control a form. Forms with the same key belong together. */
  readonly formKey?: string
}

const kindProps: Readonly<Record<ControlKind, (given: NewControl) => Partial<CContentControlSettings>>> = {
  plain: () => ({}),
  checkBox: () => ({ checkBox: new CContentControlCheckBox({ checked: false }) }),
  picture: () => ({ isPicture: true }),
  comboBox: given => ({ comboBox: listOf(given) }),
  dropDownList: given => ({ dropDownList: listOf(given) }),
  date: () => ({ date: new CContentControlDate({}) }),
  equation: () => ({ isEquation: true }),
  textForm: () => ({ textForm: new CTextFormProps({}) }),
  complexForm: () => ({ complexForm: new CComplexFormProps({ isComplex: true }) }),
}

const listOf = ({ items = [] }: NewControl): CContentControlList =>
  new CContentControlList({ items: items.map(text => new CControlListItem({ text, value: text })) })

/** Adds a control at the cursor and returns it. A plain control is placed around the selected text of the paragraph. */
export function addControlAtCursor(paragraph: CParagraph, given: NewControl): CInlineContentControl {
  const { kind, alias, formKey } = given
  const form = formKey === undefined ? undefined : new CFormProps({ key: formKey })
  const settings = new CContentControlSettings({ alias, form, ...kindProps[kind](given) })
  settings.placeholder = usualPlaceholder(settings)
  const control = new CInlineContentControl(settings.share())
  if (kind === 'plain' && wrapSelection(paragraph, control)) return control
  control.fillWithPlaceholder()
  addAtCursor(paragraph, control)
  if (given.placeholder !== undefined) setPlaceholderText(control, given.placeholder)
  const { checkBox } = control.settings
  if (checkBox) setControlText(control, checkBox.symbol, checkBox.font)
  const [run] = runsOf(control)
  // The user fills in the control next.
  if (run && control.isPlaceholder()) moveCursorTo(paragraph, { run, position: 0 })
  return control
}

/**
 * Puts the selected text into a control, and links as a whole. Returns false if nothing is selected, or if the selection
 * begins or ends in another control.
 */
function wrapSelection(paragraph: CParagraph, control: CInlineContentControl): boolean {
  const [start, selectionEnd] = selectionEnds(paragraph).map(position => placeAt(paragraph, position))
  const end = selectionEnd?.run.holdsEndMark() ? placeBeforeMark(paragraph) : selectionEnd
  if (!paragraph.selection.isUsed || !start || !end || start.run.holdsEndMark()) return false
  const [startLink, endLink] = [linkAround(start), linkAround(end)]
  if ((startLink ?? start.run).parent !== paragraph || (endLink ?? end.run).parent !== paragraph) return false
  paragraph.removeSelection()
  const behind = endLink ? paragraph.content.indexOf(endLink) + 1 : partRun(end)
  const { length } = paragraph.content
  const first = startLink ? paragraph.content.indexOf(startLink) : partRun(start)
  const count = behind + paragraph.content.length - length - first
  addToContent(control, 0, takeContentItems(paragraph, first, count))
  if (control.isEmpty()) control.fillWithPlaceholder()
  insertItems(paragraph, first, [control])
  correctContent(paragraph)
  return true
}

const linkAround = ({ run: { parent } }: TextPlace): CHyperlinkContainer | undefined =>
  parent instanceof CHyperlinkContainer ? parent : undefined

/** Returns the end of the paragraph's text, or undefined if it doesn't end with a run. */
function placeBeforeMark({ content }: CParagraph): TextPlace | undefined {
  const last = content.at(-2)
  return last && isTextRun(last) ? { run: last, position: last.elements.length } : undefined
}
