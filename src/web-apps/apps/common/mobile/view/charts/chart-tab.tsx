/*
 * Shows the settings of the selected chart as rows, most of which open a page for one setting. The
 * pages defined here get only fixed props, such as a choice or a direction, and call
 * `useSelectedChart` themselves, because an element passed to `pages.open` keeps the props it was
 * created with. Title, legend, labels and axes share one path: a `ChartChoice` lists its options,
 * `get` reads the current one for `ChoiceRow`, and `put` writes the one picked on `ChoicePage`.
 * Type and style have their own pages, which write to the same live settings.
 */
import { type ReactNode, useEffect, useState } from 'react'
import type { LiveChartSettings } from '../../../../../../engine/common/charts/data/live-settings'
import type { ChartDesign } from '../../../../../../engine/common/editor/chart-commands'
import { Page, usePages } from '../../ui/pages'
import { OptionList, Row, Rows } from '../../ui/rows'
import { ArrangeRows } from '../drawings/drawing-tab'
import { FillPage, LinePage } from '../drawings/look-pages'
import { useDrawingTexts } from '../drawings/selected-drawings'
import {
  axisChoices,
  axisTitleChoices,
  type ChartChoice,
  gridlineChoices,
  labelsChoice,
  legendChoice,
  titleChoice,
} from './chart-choices'
import { ChartGallery } from './chart-gallery'
import { DataPage } from './data-pages'
import { type SelectedChart, useChartTexts, useSelectedChart } from './selected-chart'

interface ChartTabProps {
  /** Whether titles, labels and axes of the chart can be changed, too. */
  readonly hasLayout?: boolean
  /** Additional rows of an application. */
  readonly children?: ReactNode
}

/** Tab with the settings of the selected chart. */
export function ChartTab({ hasLayout = false, children }: ChartTabProps) {
  const text = useChartTexts()
  const drawingText = useDrawingTexts()
  const pages = usePages()
  const chart = useSelectedChart()
  // Has to stay below the hooks, since React needs the same hooks in the same order whether or not
  // a chart is selected.
  if (!chart) return null
  // The page element is created with the row, but its component runs only once the page is opened.
  // A locked chart still lists its rows, with each of them disabled.
  const row = (title: string, page: ReactNode) => (
    <Row key={title} title={title} opensPage isDisabled={chart.isLocked} onClick={() => pages.open(page)} />
  )
  return (
    <>
      <Rows>
        {row(text('textType'), <TypePage />)}
        {row(text('textStyle'), <StylePage />)}
        {chart.settings.getOwnData() && row(text('textNumbers'), <DataPage />)}
        {row(drawingText('textFill'), <FillPage />)}
        {row(drawingText('textLine'), <LinePage />)}
      </Rows>
      {hasLayout && <LayoutRows chart={chart} row={row} />}
      {children}
      <ArrangeRows />
    </>
  )
}

interface LayoutRowsProps {
  readonly chart: SelectedChart
  /**
   * Passed down from `ChartTab`, so that these rows open pages and respect the lock in the same
   * way.
   */
  readonly row: (title: string, page: ReactNode) => ReactNode
}

/**
 * Rows for titles, labels and axes. Pie charts have no axes, and newer kinds of charts have different ones, so both
 * lack the rows for axes.
 */
function LayoutRows({ chart: { settings, isLocked }, row }: LayoutRowsProps) {
  const text = useChartTexts()
  // Both axes are needed: if either is missing, all four rows for axis titles, gridlines and the
  // two axes are left out.
  const [horizontal, vertical] = [settings.getAxis('horizontal'), settings.getAxis('vertical')]
  // `title` is the key of a text. The row gets the translated text, but the page gets the key,
  // because `ChoicesPage` translates it itself.
  const axes = (title: string, direction: 'horizontal' | 'vertical') =>
    row(text(title), <AxisPage {...{ title, direction }} />)
  return (
    <>
      <Rows>
        {[titleChoice, legendChoice, ...(settings.hasPlots ? [labelsChoice] : [])].map(choice => (
          <ChoiceRow key={choice.title} {...{ choice, settings, isLocked }} />
        ))}
        {horizontal && vertical && (
          <>
            {row(text('textAxisTitles'), <ChoicesPage title="textAxisTitles" choices={axisTitleChoices} />)}
            {row(text('textGridlines'), <ChoicesPage title="textGridlines" choices={gridlineChoices} />)}
          </>
        )}
      </Rows>
      {horizontal && vertical && (
        <Rows>
          {axes('textVerticalAxis', 'vertical')}
          {axes('textHorizontalAxis', 'horizontal')}
        </Rows>
      )}
    </>
  )
}

/**
 * `ChoicesPage` spreads a `SelectedChart` into these props, so `settings` and `isLocked` must keep
 * the names they have there.
 */
interface ChoiceRowProps {
  readonly choice: ChartChoice
  readonly settings: LiveChartSettings
  readonly isLocked: boolean
}

/** Row that shows the current option, and opens a page with all of them. */
function ChoiceRow({ choice, settings, isLocked }: ChoiceRowProps) {
  const text = useChartTexts()
  const pages = usePages()
  const value = choice.get(settings)
  // Options are pairs of a text key and a value, compared with `===`. If none matches, `name` is
  // undefined and the row shows no value. An option whose value is undefined can match, too.
  const [name] = choice.options(settings).find(([, other]) => other === value) ?? []
  return (
    <Row
      title={text(choice.title)}
      value={name && text(name)}
      opensPage
      isDisabled={isLocked}
      onClick={() => pages.open(<ChoicePage choice={choice} />)}
    />
  )
}

function ChoicePage({ choice }: { readonly choice: ChartChoice }) {
  const text = useChartTexts()
  const { back } = usePages()
  const chart = useSelectedChart()
  if (!chart) return null
  const { settings } = chart
  const options = choice.options(settings).map(([name, value]) => ({ displayValue: text(name), value }))
  const choose = (value: number | undefined) => {
    // The cast is needed because the choices take different types of values. It also turns off
    // type checking here, so the value must come from the options of this same choice.
    choice.put(settings, value as never)
    back()
  }
  return (
    <Page title={text(choice.title)}>
      <OptionList options={options} value={choice.get(settings)} onChange={choose} />
    </Page>
  )
}

interface ChoicesPageProps {
  readonly title: string
  readonly choices: readonly ChartChoice[]
}

function ChoicesPage({ title, choices }: ChoicesPageProps) {
  const text = useChartTexts()
  const chart = useSelectedChart()
  if (!chart) return null
  return (
    <Page title={text(title)}>
      <Rows>
        {choices.map(choice => (
          <ChoiceRow key={choice.title} choice={choice} {...chart} />
        ))}
      </Rows>
    </Page>
  )
}

function AxisPage({ title, direction }: { readonly title: string; readonly direction: 'horizontal' | 'vertical' }) {
  // Read again on each render, so the choices are built from the current axis. If the chart or the
  // axis is gone, the page renders nothing.
  const axis = useSelectedChart()?.settings.getAxis(direction)
  return axis && <ChoicesPage title={title} choices={axisChoices(direction, axis)} />
}

function TypePage() {
  const text = useChartTexts()
  const { back } = usePages()
  const chart = useSelectedChart()
  if (!chart) return null
  const { settings } = chart
  return (
    <Page title={text('textType')}>
      <ChartGallery
        value={settings.getType()}
        onChoose={type => {
          settings.changeType(type)
          back()
        }}
      />
    </Page>
  )
}

/** Page that shows the chart itself in each of its designs. */
function StylePage() {
  const text = useChartTexts()
  const chart = useSelectedChart()
  // Without a chart both are undefined: the effect then requests no designs, and a tap on a design
  // does nothing.
  const { editor, settings } = chart ?? {}
  const [designs, setDesigns] = useState<readonly ChartDesign[]>([])
  useEffect(() => {
    // Cleared when the page closes or the editor changes, so that designs arriving late are
    // dropped instead of being put into the state.
    let isShown = true
    void editor?.zyl_getChartDesigns()?.then(found => isShown && setDesigns(found))
    return () => void (isShown = false)
  }, [editor])
  // Choosing a design leaves the page open, unlike choosing a type. Buttons are numbered from 1
  // for screen readers, and the pictures have an empty `alt` because the button already has a
  // label.
  return (
    <Page title={text('textStyle')}>
      <div className="chart-styles rows">
        {designs.map(({ id, picture }, index) => (
          <button
            key={id}
            type="button"
            aria-label={`${text('textStyle')} ${index + 1}`}
            onClick={() => settings?.putStyle(id)}
          >
            <img src={picture} alt="" />
          </button>
        ))}
      </div>
    </Page>
  )
}
