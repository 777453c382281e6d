/** Where rows and columns of the sheets are for somebody else. */
export interface PlaceMap {
  row(sheetId: string, index: number): number
  column(sheetId: string, index: number): number
}

/** Everything is where it was. */
const samePlaces: PlaceMap = {
  row: (_sheetId, index) => index,
  column: (_sheetId, index) => index,
}

/**
 * Rows and columns that some users have inserted or deleted, and others not yet, part the places here from those that all
 * share. For a user who is alone they are the same.
 */
export interface CoEditOffsets {
  /** From what was recorded here to what the others have when they get it. */
  readonly toShared: PlaceMap
  /** From what others have sent to what stands here. */
  readonly toLocal: PlaceMap
}

export const noOffsets: CoEditOffsets = { toShared: samePlaces, toLocal: samePlaces }
