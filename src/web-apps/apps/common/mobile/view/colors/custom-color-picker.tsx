import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { useServices } from '../../services/services-context'
import { TextButton } from '../../ui/buttons'
import { createColorWheel } from '../../ui/color-wheel'
import { addCustomColor, startColor } from './custom-colors'
import './colors.css'

interface CustomColorPickerProps {
  readonly currentColor?: string
  /** Colour that suits the background, as "rgb(1, 2, 3)". */
  readonly autoColor?: string
  /** Number of own colours that the user can keep. */
  readonly countdynamiccolors?: number
  readonly onAddNewColor: (colors: readonly string[], color: string) => void
}

/** Colour wheel with a preview of the new and the old colour, and a button that stores the new one. */
export const CustomColorPicker = observer(function CustomColorPicker(props: CustomColorPickerProps) {
  const { translation, storage } = useServices()
  const { currentColor, autoColor, countdynamiccolors = 10, onAddNewColor } = props
  const [start] = useState(() => startColor(currentColor, autoColor))
  const [color, setColor] = useState(start)
  const container = useRef<HTMLDivElement>(null)

  useEffect(() => {
    const wheel = container.current && createColorWheel(container.current, start, setColor)
    return () => wheel?.destroy()
  }, [start])

  const add = () => onAddNewColor(addCustomColor(storage, color, countdynamiccolors), color)
  return (
    <div className="custom-color-picker">
      <div className="color-wheel" ref={container} />
      <div className="color-preview">
        <span className="new-color" style={{ background: `#${color}` }} />
        <span className="old-color" style={{ background: `#${start}` }} />
      </div>
      <TextButton
        isMain
        id="add-new-color"
        text={translation.t('Common.ThemeColorPalette.textAddCustomColor')}
        onClick={add}
      />
    </div>
  )
})
