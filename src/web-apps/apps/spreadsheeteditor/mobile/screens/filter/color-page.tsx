/** Page that filters a column by a colour, or moves the rows with a colour to the top. */
import type { CellColor } from '../../../../../../engine/cell/format/cell-colors'
import { ColorFilter } from '../../../../../../engine/cell/model/filters/color-filter'
import { colorSettings } from '../../../../../../engine/cell/model/filters/filter-sort'
import { useServices } from '../../../../common/mobile/services/services-context'
import { Page } from '../../../../common/mobile/ui/pages'
import { Rows } from '../../../../common/mobile/ui/rows'
import { ColorCell } from '../../../../common/mobile/view/colors/color-cells'
import '../../../../common/mobile/view/colors/colors.css'
import { spreadsheetOf } from '../../controller/spreadsheet'
import type { FilterPageProps } from './value-list-page'

/**
 * An entry of a colour list can be undefined. It is passed on to the filter or sort command as it
 * is, and only its preview needs a substitute.
 */
type Color = Readonly<CellColor> | undefined

/**
 * The page keeps no state: one tap on a cell closes the menu and runs a filter or a sort.
 */
export function ColorFilterPage({ options, onClose }: FilterPageProps) {
  const services = useServices()
  const text = (name: string) => services.translation.t(`Filter.${name}`)
  const { fillColors, fontColors, cellId, displayName } = options
  const editor = spreadsheetOf(services)
  // Closes the menu before the command, as `onClose` requires. The spread keeps the other options
  // of the column and replaces only its filter.
  const filter = (value: Color, ofText: boolean) => {
    onClose()
    editor?.zyl_applyFilter({ ...options, filter: new ColorFilter(colorSettings({ ofText, value })) })
  }
  const sort = (value: Color, ofText: boolean) => {
    onClose()
    editor?.zyl_sortByColumn({ cellId, displayName }, { color: { ofText, value } })
  }
  // Each list of colours is used twice, once to filter and once to sort. The titles differ, so
  // they can serve as React keys, and groups with an empty list are left out below.
  const groups = [
    { title: 'textFilterByFill', colors: fillColors, ofText: false, choose: filter },
    { title: 'textFilterByFont', colors: fontColors, ofText: true, choose: filter },
    { title: 'textSortByFill', colors: fillColors, ofText: false, choose: sort },
    { title: 'textSortByFont', colors: fontColors, ofText: true, choose: sort },
  ]
  // Returns six hex digits without a number sign. Leading zeros must be restored: 255 gives 'ff'
  // and then '0000ff'. Without an RGB value, text is shown as black and a fill as transparent.
  const hexOf = (color: Color, ofText: boolean): string => {
    const rgb = color?.getRgb(editor?.workbook.theme)
    if (rgb === undefined) return ofText ? '000000' : 'transparent'
    return rgb.toString(16).padStart(6, '0')
  }
  return (
    <Page title={text('textColors')}>
      {groups
        .filter(({ colors }) => colors.length > 0)
        .map(({ title, colors, ofText, choose }) => (
          <Rows key={title} title={text(title)}>
            <li className="filter-colors">
              {colors.map((color, index) => (
                <ColorCell key={index} color={hexOf(color, ofText)} onChoose={() => choose(color, ofText)} />
              ))}
            </li>
          </Rows>
        ))}
    </Page>
  )
}
