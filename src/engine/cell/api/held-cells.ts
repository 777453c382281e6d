import { ScriptObject } from '../../common/scripting/script-object'
import { CellRectangle } from '../model/cell-rectangle'
import { Range } from '../model/range/range'
import type { Worksheet } from '../model/worksheet'
import type { ApiWorksheet } from './worksheet'

/**
 * Cells that a script holds, in one or several areas of one sheet. Functions that take cells from scripts accept this
 * class.
 */
export abstract class HeldCells extends ScriptObject {
  readonly worksheet: ApiWorksheet
  /** Areas of the cells. There is at least one, and the first is used where only one is possible. */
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

  /** Addresses of all areas, such as "A1:B2,D4". */
  get address(): string {
    return this.areas.map(area => area.toA1()).join(',')
  }
}
