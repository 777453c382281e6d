import { registerChartDataSource } from '../model/data-source'
import { followCells } from './followed-cells'

registerChartDataSource({ referencesChanged: followCells })
