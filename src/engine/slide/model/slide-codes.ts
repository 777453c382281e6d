/** Codes in presentation files. Their names are those of the file format. */

/** Types of layouts, by the content that they are made for. */
export const SlideLayoutType = {
  blank: 0,
  chart: 1,
  chartAndTx: 2,
  clipArtAndTx: 3,
  clipArtAndVertTx: 4,
  cust: 5,
  dgm: 6,
  fourObj: 7,
  mediaAndTx: 8,
  obj: 9,
  objAndTwoObj: 10,
  objAndTx: 11,
  objOnly: 12,
  objOverTx: 13,
  objTx: 14,
  picTx: 15,
  secHead: 16,
  tbl: 17,
  title: 18,
  titleOnly: 19,
  twoColTx: 20,
  twoObj: 21,
  twoObjAndObj: 22,
  twoObjAndTx: 23,
  twoObjOverTx: 24,
  twoTxTwoObj: 25,
  tx: 26,
  txAndChart: 27,
  txAndClipArt: 28,
  txAndMedia: 29,
  txAndObj: 30,
  txAndTwoObj: 31,
  txOverObj: 32,
  vertTitleAndTx: 33,
  vertTitleAndTxOverChart: 34,
  vertTx: 35,
} as const
export type SlideLayoutType = (typeof SlideLayoutType)[keyof typeof SlideLayoutType]

/** Types of slide sizes, by the screen or paper that they are made for. */
export const SlideSizeType = {
  '35mm': 0,
  A3: 1,
  A4: 2,
  B4ISO: 3,
  B4JIS: 4,
  B5ISO: 5,
  B5JIS: 6,
  banner: 7,
  custom: 8,
  hagakiCard: 9,
  ledger: 10,
  letter: 11,
  overhead: 12,
  screen16x10: 13,
  screen16x9: 14,
  screen4x3: 15,
  wideScreen: 16,
} as const
export type SlideSizeType = (typeof SlideSizeType)[keyof typeof SlideSizeType]

export const Conformance = { strict: 0, transitional: 1 } as const
export type Conformance = (typeof Conformance)[keyof typeof Conformance]
