import { ChartType } from '../../../../../../engine/common/charts/model/chart-type'
import { useServices } from '../../services/services-context'
import { chartPicture } from './chart-pictures'
import './chart-gallery.css'

/** Types by the names of their texts. Charts in space and those of stocks come when they are painted as such. */
const groups: readonly (readonly [title: string, types: Readonly<Record<string, ChartType>>])[] = [
  [
    'columns',
    {
      columnClustered: ChartType.columnClustered,
      columnStacked: ChartType.columnStacked,
      columnPercent: ChartType.columnPercent,
    },
  ],
  ['lines', { line: ChartType.line, lineStacked: ChartType.lineStacked, linePercent: ChartType.linePercent }],
  ['pies', { pie: ChartType.pie, doughnut: ChartType.doughnut }],
  [
    'bars',
    { barClustered: ChartType.barClustered, barStacked: ChartType.barStacked, barPercent: ChartType.barPercent },
  ],
  ['areas', { area: ChartType.area, areaStacked: ChartType.areaStacked, areaPercent: ChartType.areaPercent }],
  ['points', { scatter: ChartType.scatter }],
]

interface ChartGalleryProps {
  /** What the chart is now. */
  readonly value?: ChartType
  readonly onChoose: (type: ChartType) => void
}

/** Pictures of the types that charts can have. */
export function ChartGallery({ value, onChoose }: ChartGalleryProps) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Charts.${name}`)
  return groups.map(([title, types]) => (
    <section key={title} className="rows">
      <h2>{text(title)}</h2>
      <div className="chart-gallery" role="group" aria-label={text(title)}>
        {Object.entries(types).map(([name, type]) => (
          <button
            key={name}
            type="button"
            aria-label={text(name)}
            aria-pressed={value === undefined ? undefined : value === type}
            onClick={() => onChoose(type)}
          >
            <svg width="64" height="48" viewBox="-1 -1 50 38" aria-hidden="true">
              {chartPicture(type).map(({ series, path, isLine }) => (
                <path key={series} d={path} className={`series-${series}${isLine ? ' line' : ''}`} />
              ))}
            </svg>
          </button>
        ))}
      </div>
    </section>
  ))
}
