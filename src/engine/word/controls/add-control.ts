import { addToContent } from '../text/containers/container-items'
import { insertItems, parentsOf, partRun, detachItems } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import { selectionEnds } from '../text/cursor/cursor-moves'
import { placeAt, type TextPlace } from '../text/cursor/text-walk'
import type { ItemParent } from '../text/item-contract'
import { correctContent, moveCursorTo } from '../text/paragraph/content-correction'
import { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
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

const kindProps: Readonly<Record<ControlKind, (request: NewControl) => Partial<CContentControlSettings>>> = {
  plain: () => ({}),
  checkBox: () => ({ checkBox: new CContentControlCheckBox({ checked: false }) }),
  picture: () => ({ isPicture: true }),
  comboBox: request => ({ comboBox: listOf(request) }),
  dropDownList: request => ({ dropDownList: listOf(request) }),
  date: () => ({ date: new CContentControlDate({}) }),
  equation: () => ({ isEquation: true }),
  textForm: () => ({ textForm: new CTextFormProps({}) }),
  complexForm: () => ({ complexForm: new CComplexFormProps({ isComplex: true }) }),
}

const listOf = ({ items = [] }: NewControl): CContentControlList =>
  new CContentControlList({ items: items.map(text => new CControlListItem({ text, value: text })) })

/** Adds a control at the cursor and returns it. A plain control is placed around the selected text of the paragraph. */
export function addControlAtCursor(paragraph: CParagraph, request: NewControl): CInlineContentControl {
  const { kind, alias, formKey } = request
  const form = formKey === undefined ? undefined : new CFormProps({ key: formKey })
  const settings = new CContentControlSettings({ alias, form, ...kindProps[kind](request) })
  settings.placeholder = usualPlaceholder(settings)
  const control = new CInlineContentControl(settings.share())
  if (kind === 'plain' && wrapSelection(paragraph, control)) return control
  control.fillWithPlaceholder()
  addAtCursor(paragraph, control)
  if (request.placeholder !== undefined) setPlaceholderText(control, request.placeholder)
  const { checkBox } = control.settings
  if (checkBox) setControlText(control, checkBox.symbol, checkBox.font)
  const [run] = runsOf(control)
  // The user fills in the control next.
  if (run && control.isPlaceholder()) moveCursorTo(paragraph, { run, position: 0 })
  return control
}

/**
 * Puts the selected text into a control. Links and other controls are never parted. Returns false if nothing is
 * selected, or if a placeholder or a choice is.
 */
function wrapSelection(paragraph: CParagraph, control: CInlineContentControl): boolean {
  const [start, selectionEnd] = selectionEnds(paragraph).map(position => placeAt(paragraph, position))
  const end = selectionEnd?.run.holdsEndMark() ? placeBeforeMark(paragraph) : selectionEnd
  if (!paragraph.selection.isUsed || !start || !end || start.run.holdsEndMark()) return false
  // Only the paragraph's mark is selected.
  if (start.run === end.run && start.position === end.position) return false
  const holder = holderOf(start, end)
  if (!holder) return false
  paragraph.removeSelection()
  const behind = partAt(holder, end, 1)
  const { length } = holder.content
  const first = partAt(holder, start, 0)
  const count = behind + holder.content.length - length - first
  addToContent(control, 0, detachItems(holder, first, count))
  if (control.isEmpty()) control.fillWithPlaceholder()
  insertItems(holder, first, [control])
  correctContent(paragraph)
  return true
}

/**
 * Returns the innermost paragraph or control around two places. Undefined if another control can't be inserted there.
 */
function holderOf(start: TextPlace, end: TextPlace): ItemParent | undefined {
  const others = parentsOf(end.run)
  const holder = parentsOf(start.run).find(
    parent => (parent instanceof CParagraph || parent instanceof CInlineContentControl) && others.includes(parent),
  )
  const isControl = holder instanceof CInlineContentControl
  return isControl && (holder.isPlaceholder() || !holder.typingRules.acceptsItems) ? undefined : holder
}

/**
 * Splits the text at a place, and returns the index of what follows. Other items than runs stay whole: the result is
 * then the index before (0) or after (1) the item.
 */
function partAt({ content }: ItemParent, place: TextPlace, side: 0 | 1): number {
  const around = new Set<unknown>(parentsOf(place.run))
  const index = content.findIndex(item => around.has(item))
  return index < 0 ? partRun(place) : index + side
}

/** Returns the end of the paragraph's text, or undefined if it doesn't end with a run. */
function placeBeforeMark({ content }: CParagraph): TextPlace | undefined {
  const last = content.at(-2)
  return last && isTextRun(last) ? { run: last, position: last.elements.length } : undefined
}
