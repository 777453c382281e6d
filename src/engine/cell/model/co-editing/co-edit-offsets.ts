/** Converts the indexes of rows and columns between two versions of a workbook. */
export interface PlaceMap {
  row(sheetId: string, index: number): number
  column(sheetId: string, index: number): number
}

/** Keeps all indexes unchanged. */
const samePlaces: PlaceMap = {
  row: (_sheetId, index) => index,
  column: (_sheetId, index) => index,
}

/**
 * Conversions between the row and column indexes of this workbook and those that all users share. They are different
 * while some users have inserted or deleted rows or columns that others don't have yet. For a single user they are
 * always the same.
 */
export interface CoEditOffsets {
  /**
   * Converts indexes in changes that were recorded here to those that other users have when they receive the changes.
   */
  readonly toShared: PlaceMap
  /** Converts indexes in received changes to those of this workbook. */
  readonly toLocal: PlaceMap
}

export const noOffsets: CoEditOffsets = { toShared: samePlaces, toLocal: samePlaces }
