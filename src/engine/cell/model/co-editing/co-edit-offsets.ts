type MapIndex = (sheetId: string, index: number) => number

const stays: MapIndex = (_sheetId, index) => index

/**
 * Between what was changed here and what all users have, rows and columns have moved when somebody inserted or deleted
 * some that the others don't know yet. For a user who is alone every index is its own.
 */
export class CoEditOffsets {
  readonly rowToShared: MapIndex = stays
  readonly columnToShared: MapIndex = stays
  readonly rowToLocal: MapIndex = stays
  readonly columnToLocal: MapIndex = stays

  constructor(maps: Partial<CoEditOffsets> = {}) {
    Object.assign(this, maps)
  }
}
