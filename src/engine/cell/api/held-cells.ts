import { ScriptObject } from '../../common/scripting/script-object'
import { CellRectangle } from '../model/cell-rectangle'
import { Range } from '../model/range/range'
import type { Worksheet } from '../model/worksheet'
import type { ApiWorksheet } from './worksheet'

/** Cells that a script holds, for whoever gets them as an argument: one area, or several of one sheet. */
export abstract class HeldCells extends ScriptObject {
  readonly worksheet: ApiWorksheet
  /** At least one. The first stands for all where only one counts. */
  readonly areas: readonly CellRectangle[]

  constructor(worksheet: ApiWorksheet, areas: readonly CellRectangle[]) {
    super()
    this.worksheet = worksheet
    this.areas = areas.map(({ c1, r1, c2, r2 }) => new CellRectangle(c1, r1, c2, r2))
  }

  get sheet(): Worksheet {
    return this.worksheet.sheet
  }

  get rectangle(): CellRectangle {
    return this.areas[0]!
  }

  get range(): Range {
    return new Range(this.sheet, this.rectangle)
  }

  /** As formulas and scripts write it. */
  get address(): string {
    return this.areas.map(area => area.toA1()).join(',')
  }
}
