/*
 * Shows font, size, style switches and text colour, and sends changes to the spreadsheet engine.
 * The present values come from `storeCellSettings.format`; the handlers call the editor and don't
 * touch the store, so the display follows once the store changes. Font and colour have pages of
 * their own, which get functions to read the present value. Protection of the sheet isn't handled
 * here but by whoever places the tab.
 */
import { observer } from 'mobx-react-lite'
import { FontPage } from '../../../../common/mobile/fonts/font-page'
import { useServices } from '../../../../common/mobile/services/services-context'
import { usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, Row, Rows, StepperRow } from '../../../../common/mobile/ui/rows'
import { numberText } from '../../../../common/mobile/utils/number-text'
import { ThemeColor } from '../../../../common/mobile/utils/theme-color'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'

/**
 * These names serve twice, as fields of the format in the store and as property names for
 * `zyl_setCellProperty`, so they must fit both.
 */
type FontSwitch = 'bold' | 'italic' | 'underline' | 'strikeout'

/** Tab for the font of the selected cells, or of the selected text in a cell. */
export const TextPage = observer(function TextPage() {
  const services = useServices()
  const pages = usePages()
  // May be undefined. Switches then count as off, so the first tap sends true; with bold on, a tap
  // sends false.
  const { format } = storeCellSettings
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  const editor = () => spreadsheetOf(services)
  // `as const` keeps the values as exact names, which `ChoiceRow<FontSwitch>` needs.
  const switches = [
    { value: 'bold', icon: 'bold', label: text('textBold') },
    { value: 'italic', icon: 'italic', label: text('textItalic') },
    { value: 'underline', icon: 'underline', label: text('textUnderline') },
    { value: 'strikeout', icon: 'strikeout', label: text('textStrikeout') },
  ] as const
  // The page gets a function for the font name, as a value would stay at the font of the moment
  // when the page was opened.
  const chooseFont = () =>
    pages.open(
      <FontPage
        title={text('textFont')}
        getFontName={() => storeCellSettings.format?.fontName}
        onChange={name => editor()?.zyl_setCellProperty('fontName', name)}
      />,
    )
  // An empty choice is ignored, since this page doesn't ask for `hasNone` as the one for the fill
  // does.
  const chooseColor = () =>
    pages.open(
      <ColorPage
        title={text('textTextColor')}
        getColor={() => ThemeColor.colorValue2EffectId(storeCellSettings.format?.textColor)}
        onChange={color => color && editor()?.zyl_setCellProperty('textColor', color)}
      />,
    )
  // The size row sends just the direction of a step, and the engine decides on the new size. An
  // undefined size is kept apart so that `numberText` isn't called without a number.
  return (
    <>
      <Rows>
        <Row title={text('textFont')} value={format?.fontName} opensPage onClick={chooseFont} />
        <StepperRow
          title={text('textSize')}
          value={format?.fontSize === undefined ? undefined : numberText(format.fontSize)}
          lessText={text('textSmaller')}
          moreText={text('textLarger')}
          onStep={isMore => editor()?.zyl_changeFontSize(isMore)}
        />
      </Rows>
      <Rows>
        <ChoiceRow<FontSwitch>
          label={text('textText')}
          options={switches}
          isOn={name => format?.[name] ?? false}
          onChoose={name => editor()?.zyl_setCellProperty(name, !format?.[name])}
        />
        <Row title={text('textTextColor')} opensPage onClick={chooseColor} />
      </Rows>
    </>
  )
})
