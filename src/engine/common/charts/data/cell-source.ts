import { registerChartDataSource } from '../model/data-source'
import { followCells } from './followed-cells'
import { settlePastedChart } from './pasted-data'

registerChartDataSource({ referencesChanged: followCells, pasted: settlePastedChart })
