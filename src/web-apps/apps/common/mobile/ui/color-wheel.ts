import { f7 } from 'framework7-react'
import type { ColorPicker } from 'framework7/components/color-picker'

declare module 'framework7/components/color-picker' {
  namespace ColorPicker {
    interface Events {
      change: (picker: ColorPicker, value: { hex: string }) => void
    }
  }
}

/** A colour wheel of the screens kit inside the element. Colours are six hex digits. */
export function createColorWheel(place: HTMLElement, color: string, onChange: (color: string) => void) {
  const wheel: ColorPicker.ColorPicker = f7.colorPicker.create({
    containerEl: place,
    value: { hex: `#${color}` },
    modules: ['wheel'],
    targetElSetBackgroundColor: false,
    navbarCloseText: '',
    navbarTitleText: '',
    navbarBackLinkText: '',
  })
  wheel.on('change', (_wheel, { hex }) => onChange(hex.replace('#', '')))
  return wheel
}
