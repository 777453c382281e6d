import type { ChangeRequest } from '../../common/base/records/records'
import { changeFields } from '../../common/base/records/recorded-fields'
import { setBlockPrompt } from './block-value'
import type { CFormProps } from './control-kinds'
import {
  type CContentControlSettings,
  controlFields,
  type ControlWithSettings,
  isAroundBlocks,
  isInLine,
} from './control-settings'
import { setControlText } from './control-value'
import { controlsAround } from './form-list'
import { showDate, shownDay } from './list-and-date'
import { glossaryOf, textOfItems } from './doc-part-store'
import { setPlaceholderText } from './placeholder'
import { trimToLimit } from './text-form'

/** Properties of a control for the user interface. */
export interface ControlProps {
  readonly id: string
  /** Whether the control is in a line instead of around paragraphs and tables. */
  readonly isInLine: boolean
  /**
   * Settings of the control. A part of a form has the form properties of the whole. The date is missing if the control
   * shows a different text.
   */
  readonly settings: Readonly<CContentControlSettings>
  /** Text of its own that the control shows while it is empty, or an empty string. */
  readonly placeholderText: string
}

/** Changes of a control's properties. Null removes a property, and missing ones stay as they are. */
export interface ControlPropsRequest extends ChangeRequest<typeof CContentControlSettings.rows> {
  readonly placeholderText?: string
}

export function getControlProps(control: ControlWithSettings): ControlProps {
  const settings = control.settings.copy()
  if (isInLine(control)) {
    const main = controlsAround(control).findLast(({ isForm }) => isForm)
    if (main?.settings.form) settings.form = main.settings.form
    if (settings.date && shownDay(control) === undefined) {
      const date = settings.date.copy()
      date.fullDate = undefined
      settings.date = date.share()
    }
  }
  const part = control.document && glossaryOf(control.document).findDocPart(settings.placeholder ?? '')
  const placeholderText = part ? textOfItems(part.items) : ''
  return { id: control.id, isInLine: isInLine(control), settings: settings.share(), placeholderText }
}

export function setControlProps(
  control: ControlWithSettings,
  { placeholderText, form, ...others }: ControlPropsRequest,
): void {
  const day = isInLine(control) ? shownDay(control) : undefined
  changeFields(controlFields, control, others)
  if (form !== undefined) setFormProps(control, form ?? undefined)
  if (isAroundBlocks(control) && placeholderText !== undefined) setBlockPrompt(control, placeholderText)
  if (!isInLine(control)) return
  if (placeholderText !== undefined) setPlaceholderText(control, placeholderText)
  const { checkBox } = control.settings
  if (others.checkBox && checkBox) setControlText(control, checkBox.symbol, checkBox.font)
  const date = others.date?.fullDate ?? day
  if (others.date && date !== undefined) showDate(control, date)
  if (others.textForm) trimToLimit(control)
}

/**
 * Gives a control form properties, or removes them if `props` is undefined. Without a new key, the form keeps its old
 * one.
 */
export function setFormProps(control: ControlWithSettings, props: Readonly<CFormProps> | undefined): void {
  const form = props?.copy()
  const { form: before } = control.settings
  if (form && before) form.key = form.key?.trim() || before.key
  controlFields.form.set(control, form)
}
