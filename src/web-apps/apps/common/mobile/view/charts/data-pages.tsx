/** Pages for the numbers and names of a chart that doesn't show cells of a sheet. */
import { useEffect, useState } from 'react'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows, TextRow } from '../../ui/rows'
import { CountRow } from '../text/number-rows'
import { useChartTexts, useSelectedChart } from './selected-chart'

/** Number of values that the row of a series shows. */
const shownNumbers = 4
/** Largest number of categories that the user can choose. Nobody types more on a phone. */
const mostCategories = 100

export function DataPage() {
  const text = useChartTexts()
  const pages = usePages()
  const { settings } = useSelectedChart() ?? {}
  const data = settings?.getOwnData()
  if (!data) return null
  return (
    <Page title={text('textNumbers')}>
      <Rows>
        {data.series.map(({ name, numbers }, index) => (
          <Row
            key={index}
            title={name || `${text('textSeries')} ${index + 1}`}
            value={firstOf(numbers)}
            opensPage
            onClick={() => pages.open(<SeriesPage seriesIndex={index} />)}
          />
        ))}
        {data.canChangeSeries && (
          <Row icon="insert" title={text('textAddSeries')} onClick={() => settings?.addSeries()} />
        )}
      </Rows>
      <Rows>
        <Row title={text('textCategories')} opensPage onClick={() => pages.open(<CategoriesPage />)} />
      </Rows>
    </Page>
  )
}

/** Returns the first numbers of a series, with "…" if there are more. */
const firstOf = (numbers: readonly string[]): string =>
  [...numbers.slice(0, shownNumbers), ...(numbers.length > shownNumbers ? ['…'] : [])].join('  ')

function SeriesPage({ seriesIndex }: { readonly seriesIndex: number }) {
  const text = useChartTexts()
  const { back } = usePages()
  const { settings } = useSelectedChart() ?? {}
  const data = settings?.getOwnData()
  const series = data?.series[seriesIndex]
  if (!data || !series) return null
  const title = series.name || `${text('textSeries')} ${seriesIndex + 1}`
  return (
    <Page title={title}>
      <Rows>
        <Field
          title={text('textName')}
          value={series.name}
          onChange={name => settings?.putSeriesName(seriesIndex, name)}
        />
      </Rows>
      <Rows>
        {series.numbers.map((number, index) => (
          <Field
            key={index}
            title={data.categories[index] || String(index + 1)}
            value={number}
            onChange={(typed, isComplete) => settings?.putNumber(seriesIndex, index, typed, isComplete)}
          />
        ))}
      </Rows>
      {data.canChangeSeries && data.series.length > 1 && (
        <Rows>
          <Row
            title={text('textRemoveSeries')}
            onClick={() => {
              back()
              settings?.removeSeries(seriesIndex)
            }}
          />
        </Rows>
      )}
    </Page>
  )
}

function CategoriesPage() {
  const text = useChartTexts()
  const { settings } = useSelectedChart() ?? {}
  const { categories = [], canChangeCategories } = settings?.getOwnData() ?? {}
  return (
    <Page title={text('textCategories')}>
      <Rows>
        {categories.map((category, index) => (
          <Field
            key={index}
            title={String(index + 1)}
            value={category}
            onChange={(name, isComplete) => settings?.putCategory(index, name, isComplete)}
          />
        ))}
      </Rows>
      {canChangeCategories && (
        <Rows>
          <CountRow
            title={text('textCount')}
            count={categories.length}
            most={Math.max(mostCategories, categories.length)}
            onChange={count => settings?.putCategoryCount(count)}
          />
        </Rows>
      )}
    </Page>
  )
}

interface FieldProps {
  readonly title: string
  readonly value: string
  /** Called with the typed text. `isComplete` is false if the user may continue typing. */
  readonly onChange: (value: string, isComplete: boolean) => void
}

/**
 * Field whose text is applied when the user presses Enter or leaves the field. If the document is written or a step is
 * undone before that, the text is applied first.
 */
function Field({ title, value, onChange }: FieldProps) {
  const editor = useServices().editorApi.get()
  const [typed, setTyped] = useState<string>()
  const apply = (isComplete: boolean) => {
    if (typed !== undefined && typed !== value) onChange(typed, isComplete)
  }
  const finish = () => {
    apply(true)
    setTyped(undefined)
  }
  useEffect(() => {
    if (typed === undefined || !editor) return undefined
    const applyTyped = () => apply(false)
    const applyAndForget = () => {
      apply(false)
      setTyped(undefined)
    }
    editor.zyl_registerCallback('zyl_onTypedTextNeeded', applyTyped)
    editor.zyl_registerCallback('zyl_onBeforeUndoRedo', applyAndForget)
    return () => {
      editor.zyl_unregisterCallback('zyl_onTypedTextNeeded', applyTyped)
      editor.zyl_unregisterCallback('zyl_onBeforeUndoRedo', applyAndForget)
    }
  })
  return <TextRow title={title} value={typed ?? value} isReplaced onChange={setTyped} onDone={finish} />
}
