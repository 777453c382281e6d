/*
 * Lets scripts read, fill and clear the controls of a document, above all its forms. The function
 * registered near the end picks a wrapper class from the settings of a control, so `SetImage` and
 * `Add` exist just on the kinds that support them. Setters check their arguments before they call
 * `change`, and so a refused argument doesn't start a change. `SetImage` and `Add` ask for the
 * lock check of a form value, while `SetBackgroundColor` changes settings and uses the default
 * check.
 */
import { LockCheckKind } from '../../common/base/co-editing/object-lock'
import { emuPerMillimetre } from '../../common/base/constants/units'
import { transformFields } from '../../common/drawing/objects/drawing-props'
import { CPictureShape } from '../../common/drawing/objects/picture/picture-shape'
import { imageLoader } from '../../common/images/image-loader'
import { setChecked } from '../controls/check-box'
import { isControlEditable } from '../controls/control-locks'
import { controlFields, kindOfControl } from '../controls/control-settings'
import { textOfControl } from '../controls/control-value'
import { controlsIn } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'
import { setControlPicture } from '../controls/picture-form'
import { removePlaceholder, showPlaceholder } from '../controls/placeholder'
import type { Document } from '../document/document'
import { textsWithDrawings } from '../document/document-texts'
import { isTextRun } from '../text/cursor/content-pos'
import { CParagraphDrawing } from '../text/floating/paragraph-drawing'
import { runsOf } from '../text/paragraph/paragraph-content'
import { ShadingKind } from '../text/props/shading-border-measure'
import { addText } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { colorPartsOf, positiveOr, registerApiClass } from './api-object'
import { pictureNamed } from './drawing'
import { ApiInlineItem } from './hyperlink'
import { change } from './script-change'
import { backgroundOf } from './table'
import { isItemInText, putItem, insertText } from './text-places'

/** Control in a line of text, for scripts. */
export class ApiInlineContentControl extends ApiInlineItem<CInlineContentControl> {
  protected readonly kindName: string = 'inlineContentControl'

  /** Returns the text of the control. Empty if it shows its placeholder. */
  override GetText(): string {
    return textOfControl(this.element)
  }
}

/** Control that is a form, for scripts. */
export class ApiFormBase extends ApiInlineContentControl {
  protected override readonly kindName: string = 'form'

  GetKey(): string {
    return this.element.settings.form?.key ?? ''
  }

  SetBackgroundColor(red: unknown, green: unknown, blue: unknown): boolean {
    const control = this.element
    const parts = colorPartsOf(red, green, blue)
    // A copy is edited and then set through `controlFields`, because writing to the form settings
    // in place would bypass that setter. A control without form settings has nothing to copy and
    // is refused.
    const form = control.settings.form?.copy()
    if (!parts || !form) return false
    return change([control], false, () => {
      form.shading = backgroundOf(parts, ShadingKind.clear)
      controlFields.form.set(control, form)
      return true
    })
  }
}

/**
 * Finds the first picture in the runs of a control. Drawings of other kinds are skipped, and the
 * result is undefined if there is no picture.
 */
function pictureIn(control: CInlineContentControl): CPictureShape | undefined {
  for (const { elements } of runsOf(control)) {
    for (const element of elements) {
      if (element instanceof CParagraphDrawing && element.graphic instanceof CPictureShape) return element.graphic
    }
  }
  return undefined
}

export class ApiPictureForm extends ApiFormBase {
  protected override readonly kindName = 'pictureForm'

  /** Replaces the picture. Width and height are in EMU. */
  SetImage(address: unknown, width?: unknown, height?: unknown): boolean {
    const control = this.element
    const [picture, shown] = [pictureNamed(address), pictureIn(control)]
    if (picture === undefined || !shown) return false
    const [across, down] = [positiveOr(width, 0) / emuPerMillimetre, positiveOr(height, 0) / emuPerMillimetre]
    // Both lengths are needed. With 360000 and 720000 EMU the picture becomes 10 mm wide and 20 mm
    // high, but if one of them is missing or not positive, it counts as 0 and the other is ignored
    // too.
    const isSized = across > 0 && down > 0
    const requestedSize = isSized ? { width: across, height: down } : undefined
    // Without a requested size, the natural size of the new picture is used, and if that isn't
    // known, the size of the present one. An extent of 0 is replaced by 1 mm, so the size is never
    // empty.
    const size = requestedSize ??
      imageLoader.getNaturalSize(picture) ?? { width: shown.extX || 1, height: shown.extY || 1 }
    return change(
      [control],
      false,
      () => {
        setControlPicture(control, picture, size)
        // The picture is looked up again, because the size has to go to the shape that the control
        // holds after the replacement, which needn't be `shown`.
        const next = pictureIn(control)
        if (isSized && next) {
          transformFields.extX.set(next, across)
          transformFields.extY.set(next, down)
          next.parent?.onDrawingResized?.(next)
        }
        return true
      },
      LockCheckKind.CheckFormValue,
    )
  }
}

/** Form that consists of other forms, for scripts. */
export class ApiComplexForm extends ApiFormBase {
  protected override readonly kindName = 'complexForm'

  /** Adds a text, or a new form that isn't in any text yet. */
  Add(item: unknown): boolean {
    const control = this.element
    const form = item instanceof ApiFormBase ? item.element : undefined
    // A form that is already in a text would end up in two places, and a form added to itself
    // would contain itself. A script can add a copy instead, since that isn't in any text.
    if (item === undefined || item === null || (form && (isItemInText(form) || form === control))) return false
    return change(
      [control],
      false,
      () => {
        // The placeholder has to go before the new content is placed. `content.length` is read
        // afterwards, so that it is the end of what remains.
        if (form || typeof item === 'string') removePlaceholder(control)
        if (form) putItem(control, control.content.length, form)
        else if (typeof item === 'string') insertTextInto(control, item)
        return true
      },
      LockCheckKind.CheckFormValue,
    )
  }
}

/**
 * Continues the last run if there is one, so that texts added one after the other join: "one " and
 * then "two" read as "one two". If the control is empty or ends with something else, such as an
 * added form, the text gets a run of its own at the end.
 */
function insertTextInto(control: CInlineContentControl, text: string): void {
  const last = control.content.at(-1)
  if (last && isTextRun(last)) {
    insertText(last, last.lastPosition, text)
    return
  }
  const run = new CTextRun(control.paragraph)
  addText(run, text)
  putItem(control, control.content.length, run)
}

// Controls that aren't forms are sorted out first, so a picture control that isn't a form gets the
// plain wrapper without `SetImage`. Forms of other kinds, such as text forms and check boxes,
// share `ApiFormBase`.
registerApiClass(element => {
  if (!(element instanceof CInlineContentControl)) return undefined
  if (!element.isForm) return new ApiInlineContentControl(element)
  const kind = kindOfControl(element.settings)
  if (kind === 'picture') return new ApiPictureForm(element)
  return kind === 'complexForm' ? new ApiComplexForm(element) : new ApiFormBase(element)
})

/** Returns all forms of a document in reading order. */
export function formsOf(document: Document): readonly CInlineContentControl[] {
  return [...controlsIn(textsWithDrawings(document))].filter(({ isForm }) => isForm)
}

/**
 * Unchecks all boxes, and shows the placeholders of all other forms. Forms with locked content stay as they are. Has to
 * be called inside an undo step.
 */
export function clearForms(forms: readonly CInlineContentControl[]): void {
  for (const form of forms) {
    // A form without a paragraph isn't in a text, so there is nothing to clear.
    if (!isControlEditable(form.settings) || !form.paragraph) continue
    const { checkBox } = form.settings
    if (checkBox) setChecked(form, false)
    // The forms inside a complex form are cleared on their own.
    else if (kindOfControl(form.settings) !== 'complexForm') showPlaceholder(form)
  }
}
