import { sheetPrefixText } from '../../../cell/formula/text/reference-parser'
import { AbsoluteEdge, CellRectangle } from '../../../cell/model/cell-rectangle'
import { CDataSource } from '../model/parts/records'
import { CChartSeriesData } from '../model/data/series-data'
import { levelsOf } from '../model/data/value-cache'

const { C1, R1, C2, R2 } = AbsoluteEdge

const countLevels = ({ categories }: CChartSeriesData): number =>
  categories?.cache ? levelsOf(categories.cache).length : 1

/**
 * Returns the series with references to an empty sheet of the workbook inside the chart, which can also be created when
 * the document is saved. The first column of the sheet has the categories, or several columns have one level of them
 * each. The first row has the names.
 */
export function placeInOwnCells(
  series: readonly CChartSeriesData[],
  sheetName = 'Sheet1',
): readonly CChartSeriesData[] {
  const prefix = sheetPrefixText({ book: undefined, first: sheetName, last: sheetName })
  const firstColumn = Math.max(1, ...series.map(countLevels))
  return series.map((each, index) => {
    const { name, categories, values, formatCode } = each
    const last = values?.numbers?.count ?? 0
    const cells = (c1: number, r1: number, c2: number, r2: number): string =>
      prefix + new CellRectangle(c1, r1, c2, r2, C1 | R1 | C2 | R2).toA1()
    const column = firstColumn + index
    return new CChartSeriesData({
      name: name && new CDataSource({ f: cells(column, 0, column, 0), cache: name.cache }),
      categories:
        categories && new CDataSource({ f: cells(0, 1, countLevels(each) - 1, last), cache: categories.cache }),
      values: new CDataSource({ f: cells(column, 1, column, last), cache: values?.cache }),
      formatCode,
    })
  })
}
