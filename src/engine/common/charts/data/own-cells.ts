import { AbsoluteEdge, CellRectangle } from '../../../cell/model/cell-rectangle'
import { CDataSource } from '../model/parts/records'
import { CChartSeriesData } from '../model/series-data'

const { C1, R1, C2, R2 } = AbsoluteEdge

/**
 * Returns the series with references to the workbook inside the chart, which is created when the document is saved. It
 * has categories in the first column and names in the first row.
 */
export function placeInOwnCells(series: readonly CChartSeriesData[]): readonly CChartSeriesData[] {
  return series.map(({ name, categories, values, formatCode }, index) => {
    const last = values?.numbers?.count ?? 0
    const cells = (column: number, from: number, to: number): string =>
      `Sheet1!${new CellRectangle(column, from, column, to, C1 | R1 | C2 | R2).toA1()}`
    const column = index + 1
    return new CChartSeriesData({
      name: name && new CDataSource({ f: cells(column, 0, 0), cache: name.cache }),
      categories: categories && new CDataSource({ f: cells(0, 1, last), cache: categories.cache }),
      values: new CDataSource({ f: cells(column, 1, last), cache: values?.cache }),
      formatCode,
    })
  })
}
