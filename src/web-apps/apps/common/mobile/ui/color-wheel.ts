/*
 * Wraps the UI kit's colour picker, reduced to its wheel, and converts between bare hex digits and
 * the kit's form with "#"; the kit must have been started before, or `kit()` throws.
 */
import type { ColorPicker } from 'framework7/components/color-picker'
import { kit } from './kit'

declare module 'framework7/components/color-picker' {
  namespace ColorPicker {
    interface Events {
      change: (picker: ColorPicker, value: { hex: string }) => void
    }
  }
}

/** Creates a colour wheel inside an element. Colours are six hex digits, such as "ff0000". */
export function createColorWheel(container: HTMLElement, color: string, onChange: (color: string) => void) {
  const wheel: ColorPicker.ColorPicker = kit().colorPicker.create({
    containerEl: container,
    value: { hex: `#${color}` },
    modules: ['wheel'],
    targetElSetBackgroundColor: false,
    navbarCloseText: '',
    navbarTitleText: '',
    navbarBackLinkText: '',
  })
  // A picked "#00ff00" reaches the caller as "00ff00".
  wheel.on('change', (_wheel, { hex }) => onChange(hex.replace('#', '')))
  return wheel
}
