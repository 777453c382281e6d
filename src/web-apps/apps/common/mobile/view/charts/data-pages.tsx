/** Pages for the numbers and names of a chart that doesn't show cells of a sheet. */
import { useState } from 'react'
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
        {data.series.map(({ name, numbers }, place) => (
          <Row
            key={place}
            title={name || `${text('textSeries')} ${place + 1}`}
            value={numbers.slice(0, shownNumbers).join('  ')}
            opensPage
            onClick={() => pages.open(<SeriesPage place={place} />)}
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

function SeriesPage({ place }: { readonly place: number }) {
  const text = useChartTexts()
  const { back } = usePages()
  const { settings } = useSelectedChart() ?? {}
  const data = settings?.getOwnData()
  const series = data?.series[place]
  if (!data || !series) return null
  const title = series.name || `${text('textSeries')} ${place + 1}`
  return (
    <Page title={title}>
      <Rows>
        <Field title={text('textName')} value={series.name} onChange={name => settings?.putSeriesName(place, name)} />
      </Rows>
      <Rows>
        {series.numbers.map((number, index) => (
          <Field
            key={index}
            title={data.categories[index] || String(index + 1)}
            value={number}
            onChange={typed => settings?.putNumber(place, index, typed)}
          />
        ))}
      </Rows>
      {data.canChangeSeries && data.series.length > 1 && (
        <Rows>
          <Row
            title={text('textRemoveSeries')}
            onClick={() => {
              back()
              settings?.removeSeries(place)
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
            onChange={name => settings?.putCategory(index, name)}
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
  readonly onChange: (value: string) => void
}

/** Field whose text is applied when the user leaves the field. */
function Field({ title, value, onChange }: FieldProps) {
  const [typed, setTyped] = useState<string>()
  const leave = () => {
    if (typed !== undefined && typed !== value) onChange(typed)
    setTyped(undefined)
  }
  return <TextRow title={title} value={typed ?? value} isReplaced onChange={setTyped} onLeave={leave} />
}
