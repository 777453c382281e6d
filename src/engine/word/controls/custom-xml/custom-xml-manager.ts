import { runWithoutHistory } from '../../../common/base/history/run-without-history'
import { dateOfText } from '../../../common/drawing/format/date-text'
import type { CBlockContainer } from '../../blocks/block-container'
import { setChecked } from '../check-box'
import { kindOfControl } from '../control-settings'
import { setControlText, textOfControl } from '../control-value'
import { controlsIn } from '../form-list'
import type { CInlineContentControl } from '../inline-control'
import { setControlDate, shownDay } from '../list-and-date'
import { pictureIdOf, pictureValueOf, showBoundPicture } from './bound-picture'
import type { CCustomXmlPart } from './custom-xml-part'
import { findBoundPlace, setValueAt, valueAt, type BoundPlace } from './data-binding'

/** A value that is a text package of its own. */
const packageStart = /^\s*<\?xml|^\s*<pkg:package/

/** The XML data of a document, and the controls that show values of it. */
export class CCustomXmlManager {
  readonly parts: readonly CCustomXmlPart[]
  private readonly bound: readonly CInlineContentControl[]
  /** What stood in the controls for pictures after the last step: pictures are compared only when another one is there. */
  private readonly pictures = new Map<CInlineContentControl, string>()

  /** Brings the values into the controls of these texts, as if they had been read with them. */
  constructor(parts: readonly CCustomXmlPart[], texts: readonly CBlockContainer[]) {
    this.parts = parts
    this.bound = [...controlsIn(texts)].filter(({ settings }) => settings.binding !== undefined)
    runWithoutHistory(() => {
      for (const control of this.bound) {
        const place = this.placeOf(control)
        const value = place && valueAt(place)
        if (value !== undefined) showValue(control, value)
        if (isForPicture(control)) this.pictures.set(control, pictureIdOf(control))
      }
    })
  }

  private mayHaveChanged(control: CInlineContentControl): boolean {
    if (!isForPicture(control)) return true
    const id = pictureIdOf(control)
    if (id === this.pictures.get(control)) return false
    this.pictures.set(control, id)
    return true
  }

  private placeOf({ settings: { binding } }: CInlineContentControl): BoundPlace | undefined {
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
    for (const control of this.bound) {
      const { paragraph } = control
      if (!paragraph || paragraph.firstChangedLine === Infinity || !this.mayHaveChanged(control)) continue
      const place = this.placeOf(control)
      const before = place && valueAt(place)
      if (!place || before === undefined || packageStart.test(before)) continue
      const value = valueOf(control, before)
      if (value === before) continue
      setValueAt(place, value)
      const { part, node, attribute } = place
      for (const other of this.bound) {
        if (other === control || !other.paragraph) continue
        const same = this.placeOf(other)
        if (same?.part === part && same.node.start === node.start && same.attribute === attribute)
          showValue(other, value)
      }
    }
  }
}

const isForPicture = ({ settings }: CInlineContentControl): boolean => kindOfControl(settings) === 'picture'

/** What a control says, as the data has it. `before` is what stands there: a date that is shown the same way stays as it was written. */
function valueOf(control: CInlineContentControl, before: string): string {
  const { checkBox, date } = control.settings
  if (isForPicture(control)) return pictureValueOf(control, before)
  if (checkBox) {
    const isSame = (before === 'true' || before === '1') === (checkBox.checked === true)
    return isSame ? before : String(checkBox.checked === true)
  }
  if (control.isPlaceholder()) return ''
  // Somebody can have typed another text.
  if (date?.fullDate === undefined || shownDay(control) === undefined) return textOfControl(control)
  return dateOfText(before) === dateOfText(date.fullDate) ? before : date.fullDate
}

/** An empty value stands for the placeholder. */
function showValue(control: CInlineContentControl, value: string): void {
  const kind = kindOfControl(control.settings)
  if (packageStart.test(value)) return
  if (kind === 'picture') showBoundPicture(control, value)
  else if (kind === 'checkBox') {
    if (['true', '1', 'false', '0'].includes(value)) setChecked(control, value === 'true' || value === '1')
  } else if (kind === 'date' && value !== '') setControlDate(control, value)
  else if (textOfControl(control) !== value || value === '') setControlText(control, value)
}
