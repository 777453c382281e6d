import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { dateOfText } from '../../../common/drawing/format/date-text'
import { boundControls } from '../bound-controls'
import { hasNewText, setTextIn, textIn } from '../bound-text'
import { setChecked } from '../check-box'
import { isInLine, kindOfControl, type ControlWithSettings } from '../control-settings'
import { setControlText, textOfControl } from '../control-value'
import { setControlDate, shownDay } from '../list-and-date'
import { pictureIdOf, pictureValueOf, showBoundPicture } from './bound-picture'
import type { CCustomXmlPart } from './custom-xml-part'
import { findBoundPlace, setValueAt, valueAt, type BoundPlace } from './data-binding'

/** A value that is a text package of its own. */
const packageStart = /^\s*<\?xml|^\s*<pkg:package/

/** The XML data of a document, and the controls that show values of it. */
export class CCustomXmlManager {
  readonly parts: readonly CCustomXmlPart[]
  private readonly document: object
  /** Those that say what the data says. */
  private readonly followed = new WeakSet<ControlWithSettings>()
  /** What stood in the controls for pictures after the last step: pictures are compared only when another one is there. */
  private readonly pictures = new WeakMap<ControlWithSettings, string>()

  /** Brings the values into the text of the document, as if they had been read with it. */
  constructor(parts: readonly CCustomXmlPart[], document: object) {
    this.parts = parts
    this.document = document
    runWithoutHistory(() => {
      for (const control of boundControls(document)) this.follow(control, this.valueFor(control))
    })
  }

  private follow(control: ControlWithSettings, value: string | undefined): void {
    if (value !== undefined) showValue(control, value)
    this.followed.add(control)
    if (isInLine(control) && isForPicture(control)) this.pictures.set(control, pictureIdOf(control))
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
      const isMeant = storeItemId === '' || part.itemId.toLowerCase() === storeItemId.toLowerCase()
      const place = isMeant ? findBoundPlace(part, binding) : undefined
      if (place) return place
    }
    return undefined
  }

  /** To be called before an undo step ends: what somebody has written in a control comes into the data, and into all others with it. */
  followChanges(): void {
    const bound = boundControls(this.document)
    for (const control of bound) {
      // A control that has just come in, such as a copy, only gives what is missing.
      const value = this.followed.has(control) ? undefined : this.valueFor(control)
      if (value) this.follow(control, value)
      this.followed.add(control)
      if (!value && this.mayHaveChanged(control)) this.takeValue(control, bound)
    }
  }

  private takeValue(control: ControlWithSettings, bound: readonly ControlWithSettings[]): void {
    const place = this.placeOf(control)
    const before = place && valueAt(place)
    if (!place || before === undefined || packageStart.test(before)) return
    const value = valueOf(control, before)
    if (value === undefined || value === before) return
    setValueAt(place, value)
    const { part, node, attribute } = place
    for (const other of bound) {
      const same = other === control ? undefined : this.placeOf(other)
      if (same?.part === part && same.node.start === node.start && same.attribute === attribute) showValue(other, value)
    }
  }
}

const isForPicture = ({ settings }: ControlWithSettings): boolean => kindOfControl(settings) === 'picture'

/**
 * What a control says, as the data has it. `before` is what stands there: a date that is shown the same way stays as it was written.
 * Undefined where the control holds more than text.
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
  // Somebody can have typed another text.
  if (date?.fullDate === undefined || shownDay(control) === undefined) return textOr(before, textOfControl(control))
  return dateOfText(before) === dateOfText(date.fullDate) ? before : date.fullDate
}

/** Other programs can have other line ends. */
const textOr = <Text extends string | undefined>(before: string, text: Text): Text | string =>
  before.replaceAll(/\r\n?/g, '\n') === text ? before : text

/** An empty value stands for the placeholder. */
function showValue(control: ControlWithSettings, value: string): void {
  const kind = kindOfControl(control.settings)
  if (packageStart.test(value)) return
  if (!isInLine(control)) return setTextIn(control, value)
  if (kind === 'picture') showBoundPicture(control, value)
  else if (kind === 'checkBox') {
    if (['true', '1', 'false', '0'].includes(value)) setChecked(control, value === 'true' || value === '1')
  } else if (kind === 'date' && value !== '') setControlDate(control, value)
  else if (textOfControl(control) !== value || value === '') setControlText(control, value)
}
