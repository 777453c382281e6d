import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { dateOfText } from '../../../common/drawing/format/date-text'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { isMarkedRemoved } from '../../text/run/run-review'
import { boundControls } from '../bound-controls'
import { hasNewText, setTextIn, textIn } from '../bound-text'
import { setChecked } from '../check-box'
import { isInLine, kindOfControl, type ControlWithSettings } from '../control-settings'
import { setControlText, textOfControl } from '../control-value'
import { showDate, shownDay } from '../list-and-date'
import { pictureIdOf, pictureValueOf, showBoundPicture } from './bound-picture'
import type { CCustomXmlPart } from './custom-xml-part'
import { findBoundPlace, setValueAt, valueAt, type BoundPlace } from './data-binding'

/** Start of a value that contains a whole text document. */
const packageStart = /^\s*<\?xml|^\s*<pkg:package/

/** XML data of a document, and the controls that show its values. */
export class CCustomXmlManager {
  readonly parts: readonly CCustomXmlPart[]
  private readonly document: object
  /** Controls that have already been compared with the data. All others are new, and take their value from it. */
  private readonly followed = new WeakSet<ControlWithSettings>()
  /** Ids of the pictures in controls after the last step. Picture data is only compared if the id has changed. */
  private readonly pictures = new WeakMap<ControlWithSettings, string>()
  /**
   * Texts of controls that can't show a value completely, such as a form for three characters. Each text is stored
   * under the value, which stays in the data until the user changes the text.
   */
  private readonly partialTexts = new WeakMap<ControlWithSettings, Map<string, string | undefined>>()

  /** Fills the controls of the document with the values, without recording this for undo. */
  constructor(parts: readonly CCustomXmlPart[], document: object) {
    this.parts = parts
    this.document = document
    runWithoutHistory(() => {
      for (const control of boundControls(document)) this.follow(control, this.valueFor(control))
    })
  }

  private follow(control: ControlWithSettings, value: string | undefined): void {
    if (value !== undefined) this.show(control, value)
    this.followed.add(control)
    if (isInLine(control) && isForPicture(control)) this.pictures.set(control, pictureIdOf(control))
  }

  private show(control: ControlWithSettings, value: string): void {
    showValue(control, value)
    if (isForPicture(control) || valueOf(control, value) === value) return
    const texts = this.partialTexts.get(control) ?? new Map<string, string | undefined>()
    this.partialTexts.set(control, texts.set(value, textIn(control)))
  }

  private valueFor(control: ControlWithSettings): string | undefined {
    const place = this.placeOf(control)
    return place && valueAt(place)
  }

  private mayHaveChanged(control: ControlWithSettings): boolean {
    if (!isInLine(control) || !isForPicture(control)) return hasNewText(control)
    const id = pictureIdOf(control)
    if (id === this.pictures.get(control)) return false
    this.pictures.set(control, id)
    return true
  }

  private placeOf({ settings: { binding } }: ControlWithSettings): BoundPlace | undefined {
    if (!binding) return undefined
    const { storeItemId = '' } = binding
    for (const part of this.parts) {
      const matches = storeItemId === '' || part.itemId.toLowerCase() === storeItemId.toLowerCase()
      const place = matches ? findBoundPlace(part, binding) : undefined
      if (place) return place
    }
    return undefined
  }

  /**
   * Writes changed texts of controls into the data, and from there into all other controls with the same value. Has to
   * be called before an undo step ends.
   */
  followChanges(): void {
    const bound = boundControls(this.document)
    for (const control of bound) {
      // A new control, such as a copy, takes its value from the data. Its own text is only used if there is no value.
      const value = this.followed.has(control) ? undefined : this.valueFor(control)
      if (value) this.follow(control, value)
      this.followed.add(control)
      if (!value && this.mayHaveChanged(control)) this.storeValue(control, bound)
    }
  }

  private storeValue(control: ControlWithSettings, bound: readonly ControlWithSettings[]): void {
    const place = this.placeOf(control)
    const before = place && valueAt(place)
    if (!place || before === undefined || packageStart.test(before)) return
    const texts = this.partialTexts.get(control)
    if (texts?.has(before) && texts.get(before) === textIn(control)) return
    const value = valueOf(control, before)
    if (value === undefined || value === before) return
    setValueAt(place, value)
    const { part, node, attribute } = place
    for (const other of bound) {
      const same = other === control ? undefined : this.placeOf(other)
      if (same?.part === part && same.node.start === node.start && same.attribute === attribute) this.show(other, value)
    }
  }
}

const listOf = ({ settings: { comboBox, dropDownList } }: ControlWithSettings) => comboBox ?? dropDownList

const isForPicture = ({ settings }: ControlWithSettings): boolean => kindOfControl(settings) === 'picture'

/**
 * Returns the data value for the content of a control, or undefined if it contains more than text. The old value
 * `before` is returned if the control shows it in the same way, such as the same day in another notation.
 */
function valueOf(control: ControlWithSettings, before: string): string | undefined {
  const { checkBox, date } = control.settings
  if (!isInLine(control)) return textOr(before, textIn(control))
  if (isForPicture(control)) return pictureValueOf(control, before)
  if (checkBox) {
    const isSame = (before === 'true' || before === '1') === (checkBox.checked === true)
    return isSame ? before : String(checkBox.checked === true)
  }
  if (control.isPlaceholder()) return ''
  const list = listOf(control)
  if (list) {
    const text = textOfControl(control)
    return list.textOf(before) === text ? before : (list.valueWithText(text) ?? textOr(before, text))
  }
  // The user may have typed another text instead of a date.
  if (date?.fullDate === undefined || shownDay(control) === undefined) return textOr(before, textOfControl(control))
  return dateOfText(before) === dateOfText(date.fullDate) ? before : date.fullDate
}

/** Returns the old value if it differs from the text only in its line ends, which other programs write differently. */
const textOr = <Text extends string | undefined>(before: string, text: Text): Text | string =>
  before.replaceAll(/\r\n?/g, '\n') === text ? before : text

/**
 * Shows a data value in a control. An empty value shows the placeholder, except in a check box. A value that contains a
 * whole document is ignored.
 */
function showValue(control: ControlWithSettings, value: string): void {
  const kind = kindOfControl(control.settings)
  if (packageStart.test(value)) return
  if (!isInLine(control)) return setTextIn(control, value)
  // If the value is already shown, content that is marked as removed stays, so that it can still be restored.
  if ([...runsOf(control)].some(isMarkedRemoved) && valueOf(control, value) === value) return
  if (kind === 'picture') showBoundPicture(control, value)
  else if (kind === 'checkBox') {
    if (['true', '1', 'false', '0'].includes(value)) setChecked(control, value === 'true' || value === '1')
  } else if (kind === 'date' && dateOfText(value) !== undefined) showDate(control, value)
  else {
    const text = (value === '' ? undefined : listOf(control)?.textOf(value)) ?? value
    if (textOfControl(control) !== text || control.isEmpty()) setControlText(control, text)
  }
}
