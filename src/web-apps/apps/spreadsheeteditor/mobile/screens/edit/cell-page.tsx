/*
 * Shows the alignment, wrapping, indent and style of the selected cells, and sends changes of
 * these, of the fill and of the rotation to the spreadsheet engine. Data runs in a circle: the
 * controls read `storeCellSettings.format`, while a tap calls the editor and leaves the store
 * alone. A control therefore shows a new value once the store has been updated from elsewhere,
 * which renders these observers again. The pages for rotation and style are opened through
 * `usePages` and read the store for themselves, so they don't depend on a format handed over at
 * opening. `CellActions` stands outside `FormatFields`, so a sheet that forbids formatting doesn't
 * disable it through that wrapper.
 */
import { observer } from 'mobx-react-lite'
import { HorizontalAlign, VerticalAlign } from '../../../../../../engine/cell/format/cell-alignment'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page, usePages } from '../../../../common/mobile/ui/pages'
import { ChoiceRow, OptionList, Row, Rows, StepperRow, SwitchRow } from '../../../../common/mobile/ui/rows'
import { ThemeColor } from '../../../../common/mobile/utils/theme-color'
import { spreadsheetOf } from '../../controller/spreadsheet'
import { storeCellSettings } from '../../stores/cell-settings'
import { BordersPage } from './borders-page'
import { CellActions } from './cell-actions'
import { ColorPage } from '../../../../common/mobile/view/colors/color-page'
import { FormatFields } from './format-fields'
import { NumberFormatPage } from './number-format-pages'

/** Tab with the format of cells, apart from their font, and with the commands for them. */
export const CellPage = observer(function CellPage() {
  const services = useServices()
  const pages = usePages()
  // May be undefined, hence the optional chaining below. No alignment is marked then, and the wrap
  // switch falls back to off.
  const { format } = storeCellSettings
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  // Looked up again at each call rather than kept, as there may be no editor yet. A tap then does
  // nothing, because the calls below are chained with `?.`.
  const editor = () => spreadsheetOf(services)
  const { left, center, right, justify } = HorizontalAlign
  const horizontal = [
    { value: left, icon: 'align-start', label: text('textAlignLeft') },
    { value: center, icon: 'align-center', label: text('textAlignCenter') },
    { value: right, icon: 'align-end', label: text('textAlignRight') },
    { value: justify, icon: 'align-justify', label: text('textJustified') },
  ]
  const vertical = [
    { value: VerticalAlign.top, icon: 'align-top', label: text('textAlignTop') },
    { value: VerticalAlign.center, icon: 'align-middle', label: text('textAlignMiddle') },
    { value: VerticalAlign.bottom, icon: 'align-bottom', label: text('textAlignBottom') },
  ]
  // `getColor` is a function because the element is created once, at the tap: a plain value would
  // stay at the colour of that moment, while the function reads the store whenever the page calls
  // it. With `hasNone` the page also offers no fill, so `onChange` passes on what it gets without
  // a check, unlike the text colour in `TextPage`.
  const chooseFill = () =>
    pages.open(
      <ColorPage
        hasNone
        title={text('textFillColor')}
        getColor={() => ThemeColor.colorValue2EffectId(storeCellSettings.format?.fill)}
        onChange={color => editor()?.zyl_setCellProperty('fill', color)}
      />,
    )
  // Without an editor the count falls back to 0, so the row is left out rather than opening an
  // empty page.
  const hasStyles = (editor()?.zyl_getCellStyleNames().length ?? 0) > 0
  return (
    <>
      <FormatFields>
        <Rows>
          <Row title={text('textFillColor')} opensPage onClick={chooseFill} />
          <Row title={text('textBorders')} opensPage onClick={() => pages.open(<BordersPage />)} />
          <Row title={text('textNumberFormat')} opensPage onClick={() => pages.open(<NumberFormatPage />)} />
          {hasStyles && (
            <Row title={text('textStyle')} value={format?.style} opensPage onClick={() => pages.open(<StylePage />)} />
          )}
        </Rows>
        <Rows title={text('textAlign')}>
          <ChoiceRow
            label={text('textHorizontal')}
            options={horizontal}
            isOn={align => format?.horizontalAlign === align}
            // A second tap removes the alignment, which then depends on the value of the cell.
            onChoose={align =>
              editor()?.zyl_setCellProperty('horizontalAlign', format?.horizontalAlign === align ? undefined : align)
            }
          />
          <ChoiceRow
            label={text('textVertical')}
            options={vertical}
            isOn={align => format?.verticalAlign === align}
            onChoose={align => editor()?.zyl_setCellProperty('verticalAlign', align)}
          />
          <SwitchRow
            title={text('textWrapText')}
            isOn={format?.wrap ?? false}
            onChange={isOn => editor()?.zyl_setCellProperty('wrap', isOn)}
          />
          <StepperRow
            title={text('textIndent')}
            value={format?.indent?.toString()}
            lessText={text('textLessIndent')}
            moreText={text('textMoreIndent')}
            onStep={isMore => editor()?.zyl_changeIndent(isMore)}
          />
          <Row title={text('textTextOrientation')} opensPage onClick={() => pages.open(<OrientationPage />)} />
        </Rows>
      </FormatFields>
      <CellActions />
    </>
  )
})

/** Offered text rotations, with the numbers that files use. See `CellAlignment.textRotation`. */
const orientations = [
  { value: 0, text: 'textHorizontalText' },
  { value: 45, text: 'textAngleCounterclockwise' },
  { value: 135, text: 'textAngleClockwise' },
  { value: 255, text: 'textVerticalText' },
  { value: 90, text: 'textRotateTextUp' },
  { value: 180, text: 'textRotateTextDown' },
] as const

/**
 * The angle goes to the engine as listed, without conversion: a tap on the clockwise entry sends
 * 135, not -45. If the format has no angle, -1 stands in, which equals none of the offered values,
 * so no row is marked. A fallback of 0 would wrongly mark horizontal text. An angle outside the
 * list, such as 30, leaves the rows unmarked too.
 */
const OrientationPage = observer(function OrientationPage() {
  const services = useServices()
  const { t } = services.translation
  return (
    <Page title={t('View.Edit.textTextOrientation')}>
      <OptionList
        options={orientations.map(({ value, text }) => ({
          value: value as number,
          displayValue: t(`View.Edit.${text}`),
        }))}
        value={storeCellSettings.format?.angle ?? -1}
        onChange={angle => spreadsheetOf(services)?.zyl_setCellProperty('angle', angle)}
      />
    </Page>
  )
})

/**
 * The name of a style is both its label and the value sent to the engine, so it must not be
 * translated or shortened for display.
 */
const StylePage = observer(function StylePage() {
  const services = useServices()
  // Asked for at each render. Without an editor the list is empty and the page shows just its
  // title.
  const names = spreadsheetOf(services)?.zyl_getCellStyleNames() ?? []
  return (
    <Page title={services.translation.t('View.Edit.textStyle')}>
      <OptionList
        options={names.map(name => ({ value: name, displayValue: name }))}
        value={storeCellSettings.format?.style ?? ''}
        onChange={name => spreadsheetOf(services)?.zyl_setCellProperty('style', name)}
      />
    </Page>
  )
})
