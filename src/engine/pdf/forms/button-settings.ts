/** Settings of push buttons, for editing a form. Functions that change them must be called in an undo step. */
import { PdfButtonLayout } from '../module/pdf-codes'
import { CPdfButtonProps, widgetFields } from './field-props'
import { CPdfPushButton } from './push-button'

function changeButton(button: CPdfPushButton, change: ConstructorParameters<typeof CPdfButtonProps>[0]): void {
  const next = (button.props.button ?? new CPdfButtonProps()).copy()
  widgetFields.button.set(button, Object.assign(next, change).share())
}

/** Sets the normal caption of a button, or that of another state, wherever the button is shown. */
export function setCaption(
  button: CPdfPushButton,
  text: string,
  state: 'caption' | 'downCaption' | 'rolloverCaption' = 'caption',
): void {
  for (const widget of button.widgets) {
    if (widget instanceof CPdfPushButton) changeButton(widget, { [state]: text || undefined })
  }
}

/** Sets how a button arranges its caption and its icon. Without a place for the icon, the icon is removed. */
export function setLayout(button: CPdfPushButton, layout: PdfButtonLayout): void {
  const noIcons = { icon: undefined, downIcon: undefined, rolloverIcon: undefined }
  changeButton(button, { layout, ...(layout === PdfButtonLayout.TextOnly && noIcons) })
}

/**
 * Sets the position of the icon in its free space. `x` is from 0 (left) to 1 (right), `y` from 0 (bottom) to 1 (top).
 * Missing coordinates stay the same.
 */
export function setIconPosition(button: CPdfPushButton, x?: number, y?: number): void {
  const { iconX, iconY } = button.props.button ?? {}
  // A negative position loses its sign, as in existing files: -5 becomes 5.
  const limited = (share: number): number => Math.abs(Math.min(share, 1))
  changeButton(button, {
    iconX: x === undefined ? iconX : limited(x),
    iconY: y === undefined ? iconY : limited(y),
  })
}
