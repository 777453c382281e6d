import { AbsoluteEdge, CellRectangle } from '../../../cell/model/cell-rectangle'
import { CDataSource } from '../model/parts/records'
import { CChartSeriesData } from '../model/data/series-data'
import { levelsOf } from '../model/data/value-cache'

const { C1, R1, C2, R2 } = AbsoluteEdge

const countLevels = ({ categories }: CChartSeriesData): number =>
  categories?.cache ? levelsOf(categories.cache).length : 1

/**
 * Returns the series with references to the workbook inside the chart, which is created when the document is saved. The
 * first column of this workbook has the categories, or several columns have one level of them each. The first row has
 * the names.
 */
export function placeInOwnCells(series: readonly CChartSeriesData[]): readonly CChartSeriesData[] {
  const firstColumn = Math.max(1, ...series.map(countLevels))
  return series.map((each, index) => {
    const { name, categories, values, formatCode } = each
    const last = values?.numbers?.count ?? 0
    const cells = (c1: number, r1: number, c2: number, r2: number): string =>
      `Sheet1!${new CellRectangle(c1, r1, c2, r2, C1 | R1 | C2 | R2).toA1()}`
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
