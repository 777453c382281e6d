/*
 * Draws a button for each chart type in a fixed table of groups and reports the tapped type to its
 * caller. The names in the table serve as React keys and as translation keys, and the pictures
 * come from `chartPicture` as SVG paths. The gallery doesn't remember a choice: the pressed button
 * follows from `value`, so the caller has to pass the new type back.
 */
import { ChartType } from '../../../../../../engine/common/charts/model/types/chart-type'
import { useServices } from '../../services/services-context'
import { chartPicture } from './chart-pictures'
import './chart-gallery.css'

/** Groups of chart types. The names of groups and types are the keys of their translated texts. */
const groups: readonly (readonly [title: string, types: Readonly<Record<string, ChartType>>])[] = [
  [
    'columns',
    {
      columnClustered: ChartType.columnClustered,
      columnStacked: ChartType.columnStacked,
      columnPercent: ChartType.columnPercent,
      columnClustered3D: ChartType.columnClustered3D,
      columnStacked3D: ChartType.columnStacked3D,
      columnPercent3D: ChartType.columnPercent3D,
      columnStandard3D: ChartType.columnStandard3D,
    },
  ],
  [
    'lines',
    {
      line: ChartType.line,
      lineStacked: ChartType.lineStacked,
      linePercent: ChartType.linePercent,
      line3D: ChartType.line3D,
    },
  ],
  ['pies', { pie: ChartType.pie, pie3D: ChartType.pie3D, doughnut: ChartType.doughnut }],
  [
    'bars',
    {
      barClustered: ChartType.barClustered,
      barStacked: ChartType.barStacked,
      barPercent: ChartType.barPercent,
      barClustered3D: ChartType.barClustered3D,
      barStacked3D: ChartType.barStacked3D,
      barPercent3D: ChartType.barPercent3D,
    },
  ],
  ['areas', { area: ChartType.area, areaStacked: ChartType.areaStacked, areaPercent: ChartType.areaPercent }],
  ['points', { scatter: ChartType.scatter, stock: ChartType.stock }],
]

/**
 * Without `value`, the buttons get no `aria-pressed` at all and are announced as plain buttons,
 * not as toggles that are off.
 */
interface ChartGalleryProps {
  /** Current type of the chart. */
  readonly value?: ChartType
  /**
   * Also called when the current type is tapped again.
   */
  readonly onChoose: (type: ChartType) => void
}

/** Gallery with pictures of the chart types. */
export function ChartGallery({ value, onChoose }: ChartGalleryProps) {
  const { translation } = useServices()
  const text = (name: string) => translation.t(`Charts.${name}`)
  // The view box adds a margin of one unit around the picture of 48 by 36 units, so that strokes
  // on its edge aren't cut off. It is scaled by the smaller of 64/50 and 48/38, about 1.26. The
  // path is the key of its element, so two parts of one picture must not have the same path.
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
              {chartPicture(type).map(({ series, path, isLine, isSide }) => (
                <path
                  key={path}
                  d={path}
                  className={`series-${series}${isLine ? ' line' : ''}${isSide ? ' side' : ''}`}
                />
              ))}
            </svg>
          </button>
        ))}
      </div>
    </section>
  ))
}
