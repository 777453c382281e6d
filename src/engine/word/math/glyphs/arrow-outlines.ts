/*
 * Keeps each arrow as a list of points and lengthens it by shifting the points at its right end,
 * so heads keep their shape and only shafts grow. The index lists and path strings depend on the
 * order of the points, so a point that is added or removed requires changes there too. Arrows to
 * the right have no outline here, because the glyph lookup mirrors the left ones.
 */
import { movePoints } from './horizontal-outlines'
import { CStretchyGlyph, parsePoints } from './stretchy-glyph'

// Outlines of arrows to the left and of arrows with two heads.

const arrowLeft = parsePoints(
  '56138,12300 8363,12300 16313,2212 13950,0 0,13650 0,16238 13950,29925 16313,27712 8363,17625 56138,17625 56138,12300',
)

/**
 * Point 10 repeats point 0 to close the outline, so both must move together. A length of 80,000
 * shifts the shaft's end by 23,862, and shorter lengths than 56,138 change nothing.
 */
export const CGlyphArrowLeft = new CStretchyGlyph(({ length }) =>
  movePoints(arrowLeft, [0, 9, 10], Math.max(length - 56_138, 0)),
)

const arrowBoth = parsePoints(
  '16950,28912 14738,30975 0,16687 0,14287 14738,0 16950,2062 8363,12975 53738,12975 45150,2062 47363,0 62100,14287 ' +
    '62100,16687 47363,30975 45150,28912 53738,17962 8363,17962 16950,28912',
)

export const CGlyphArrowBoth = new CStretchyGlyph(({ length }) =>
  movePoints(arrowBoth, [7, 8, 9, 10, 11, 12, 13, 14], Math.max(length - 62_100, 0)),
)

const doubleArrowLeft = parsePoints(
  '14738,29764 20775,37002 18338,39064 0,20731 0,18334 18338,0 20775,2063 14775,9225 57600,9225 57600,14213 10950,14213 ' +
    '6638,19532 10875,24777 57600,24777 57600,29764 14738,29764 58950,19495 58950,19495',
)

/** Difference between the requested and the actual length of double arrows, in design units. */
const doubleArrowMargin = 10_000

/**
 * Double arrow to the left. Its last two points aren't drawn and only mark its right end, which is beyond the shafts in
 * the shortest arrow.
 */
export const CGlyphDoubleArrowLeft = new CStretchyGlyph(({ length }) => {
  const end = length - doubleArrowMargin
  if (end <= 58_950) return doubleArrowLeft
  // Sets the shaft ends and both marks to the same x, so the shafts now reach the right end: for a
  // length of 100,000, all six are at 90,000.
  return doubleArrowLeft.map(({ x, y }, i) => ({ x: [8, 9, 13, 14, 16, 17].includes(i) ? end : x, y }))
}, 'M0 L1 L2 L3 L4 L5 L6 L7 L8 L9 L10 L11 L12 L13 L14 L15 Z')

const doubleArrowBoth = parsePoints(
  '14775,9225 56063,9225 50100,2063 52538,0 70875,18334 70875,20731 52538,39064 50100,37002 56138,29764 14738,29764 ' +
    '20775,37002 18338,39064 0,20731 0,18334 18338,0 20775,2063 14775,9225 ' +
    '10950,14213 6638,19532 10875,24777 59963,24777 64238,19532 59925,14213 59925,14213 10950,14213',
)

/**
 * Points 1 to 8 are the right head and 20 to 23 the right end of the hole, which must shift
 * equally to keep the strokes' thickness.
 */
export const CGlyphDoubleArrowBoth = new CStretchyGlyph(
  ({ length }) =>
    movePoints(doubleArrowBoth, [1, 2, 3, 4, 5, 6, 7, 8, 20, 21, 22, 23], length - doubleArrowMargin - 70_875),
  'M0 L1 L2 L3 L4 L5 L6 L7 L8 L9 L10 L11 L12 L13 L14 L15 L16 Z M17 L18 L19 L20 L21 L22 L23 L24 Z',
)

const thinArrowLeft = parsePoints(
  '0,8137 9413,0 11400,2250 5400,7462 28275,7462 28275,10987 5400,10987 11400,16200 9413,18450 0,10312 0,8137',
)

/**
 * The shift can be negative here: a length of 20,000 pulls the shaft's end back to 20,000.
 */
export const CGlyphThinArrowLeft = new CStretchyGlyph(({ length }) =>
  movePoints(thinArrowLeft, [4, 5], length - 28_275),
)

const thinArrowBoth = parsePoints(
  '0,8137 9413,0 11400,2250 5400,7462 42225,7462 36225,2250 38213,0 47625,8137 47625,10312 38213,18450 36225,16200 ' +
    '42225,10987 5400,10987 11400,16200 9413,18450 0,10312 0,8137',
)

export const CGlyphThinArrowBoth = new CStretchyGlyph(({ length }) =>
  movePoints(thinArrowBoth, [4, 5, 6, 7, 8, 9, 10, 11], length - 47_625),
)
