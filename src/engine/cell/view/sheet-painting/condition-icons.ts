/** Icons that conditional formats show beside numbers. They are filled outlines in a square from 0 to 1. */
import { lazy } from '../../../common/base/lazy'
import type { Point } from '../../../common/graphics/matrix-2d'
import { CondFormatIconSet } from '../../format/format-names'

/**
 * One filled polygon of an icon. A picture of several colours is a list of these, and `drawIcon`
 * paints them in list order, so a later shape covers the earlier ones.
 */
export interface IconShape {
  /** Colour of the area, 0xRRGGBB. */
  readonly color: number
  /**
   * Corners in order along the outline. y grows downwards, so 0 is the upper edge, and `drawIcon`
   * multiplies both coordinates by the icon's size in pixels.
   */
  readonly points: readonly Point[]
}

type Icon = readonly IconShape[]

const red = 0xd64b42
const yellow = 0xf0b429
const green = 0x3f9e5a
const black = 0x3b3b3b
const grey = 0x7d8794
const pale = 0xd5dbe2
const pink = 0xf0a8a2
const blue = 0x4a7fc1
const white = 0xffffff

// Outlines

function polygon(color: number, ...coordinates: readonly number[]): IconShape {
  const points: Point[] = []
  // The numbers are read in pairs of x and y, so callers have to pass an even count; an odd one
  // would leave the last y undefined.
  for (let index = 0; index < coordinates.length; index += 2)
    points.push({ x: coordinates[index]!, y: coordinates[index + 1]! })
  return { color, points }
}

const box = (color: number, left: number, top: number, right: number, bottom: number): IconShape =>
  polygon(color, left, top, right, top, right, bottom, left, bottom)

/** Returns a sector of a disc. `from` and `to` are numbers of turns, clockwise from the top. */
function sector(color: number, radius: number, from = 0, to = 1): IconShape {
  // A full turn has 32 edges and a quarter has 8. `to` must be greater than `from`: an empty
  // sector would have 0 steps, and the division by `steps` below would give NaN.
  const steps = Math.ceil(32 * (to - from))
  const points = Array.from({ length: steps + 1 }, (_, step) => {
    const angle = 2 * Math.PI * (from + ((to - from) * step) / steps)
    // Sine for x and negative cosine for y put angle 0 at the top. A quarter turn gives x = 0.5 +
    // radius and y = 0.5, the rightmost point.
    return { x: 0.5 + radius * Math.sin(angle), y: 0.5 - radius * Math.cos(angle) }
  })
  // A partial sector needs the centre as a corner, otherwise the fill would be cut off along the
  // chord between its ends. A full disc does without it.
  return { color, points: to - from < 1 ? [{ x: 0.5, y: 0.5 }, ...points] : points }
}

const disc = (color: number, radius = 0.45): IconShape => sector(color, radius)

/** Rotates a shape clockwise around the middle of the icon, by a number of turns. */
function turned({ color, points }: IconShape, turns: number): IconShape {
  const cos = Math.cos(2 * Math.PI * turns)
  const sin = Math.sin(2 * Math.PI * turns)
  // With y pointing down, this formula turns clockwise: the tip (0.5, 0.05) turned by 0.25 lands
  // at (0.95, 0.5).
  return {
    color,
    points: points.map(({ x, y }) => ({
      x: 0.5 + (x - 0.5) * cos - (y - 0.5) * sin,
      y: 0.5 + (x - 0.5) * sin + (y - 0.5) * cos,
    })),
  }
}

/**
 * The outline starts at the tip. `arrow` derives the other directions from it: direction 4 isn't
 * turned, 2 is turned by 2/8 and points right, 0 by 4/8 and points down.
 */
const upArrow = (color: number): IconShape =>
  polygon(color, 0.5, 0.05, 0.92, 0.5, 0.66, 0.5, 0.66, 0.95, 0.34, 0.95, 0.34, 0.5, 0.08, 0.5)
/** Returns an arrow. `direction` is 0 for down, 1 for down and right, 2 for right, 3 for up and right, and 4 for up. */
const arrow = (color: number, direction: number): Icon => [turned(upArrow(color), (4 - direction) / 8)]

const cross = (color: number, size = 0.36): readonly IconShape[] => {
  // `size` is half the length of a bar before it is turned, so 0.36 gives a bar from 0.14 to 0.86.
  const bar = box(color, 0.5 - size, 0.43, 0.5 + size, 0.57)
  // An eighth of a turn each way makes the two bars perpendicular diagonals.
  return [turned(bar, 0.125), turned(bar, -0.125)]
}
const exclamation = (color: number): readonly IconShape[] => [
  polygon(color, 0.41, 0.2, 0.59, 0.2, 0.56, 0.6, 0.44, 0.6),
  box(color, 0.43, 0.67, 0.57, 0.8),
]
const check = (color: number): IconShape =>
  polygon(color, 0.2, 0.52, 0.3, 0.42, 0.43, 0.56, 0.71, 0.25, 0.82, 0.35, 0.44, 0.77)
const flag = (color: number): Icon => [
  box(black, 0.2, 0.05, 0.28, 0.95),
  polygon(color, 0.28, 0.08, 0.88, 0.3, 0.28, 0.54),
]
const light = (color: number): Icon => [disc(color)]
/**
 * The square has to come first, because the disc is painted on top of it.
 */
const rimmedLight = (color: number): Icon => [box(black, 0.04, 0.04, 0.96, 0.96), disc(color, 0.38)]

/** Returns four bars. The first `filled` of them are blue, the others pale. */
const rating = (filled: number): Icon =>
  [0, 1, 2, 3].map(bar => {
    // Bars are 0.18 wide with gaps of 0.05. They share the lower edge 0.95, while their tops rise
    // by 0.2 each, from 0.75 for the first to 0.15 for the last.
    const left = 0.06 + bar * 0.23
    return box(bar < filled ? blue : pale, left, 0.75 - bar * 0.2, left + 0.18, 0.95)
  })
/**
 * The white disc leaves a black ring of the disc below. The sector's radius of 0.4 slightly
 * exceeds the white 0.39, so that it joins the ring without a gap. With 0 quarters the sector is
 * left out, as `sector` can't handle an empty range.
 */
const quarters = (filled: number): Icon =>
  filled === 4
    ? [disc(black)]
    : [disc(black), disc(white, 0.39), ...(filled > 0 ? [sector(black, 0.4, 0, filled / 4)] : [])]
const boxes = (filled: number): Icon =>
  [0, 1, 2, 3].map(index => {
    // Filling starts in the lower row: index 0 is at the bottom left, 1 at the bottom right, 2 at
    // the top left and 3 at the top right.
    const [left, top] = [index % 2 === 0 ? 0.06 : 0.53, index < 2 ? 0.53 : 0.06]
    return box(index < filled ? blue : pale, left, top, left + 0.41, top + 0.41)
  })

function star(color: number, radius: number): IconShape {
  const points = Array.from({ length: 10 }, (_, corner) => {
    // Even corners are the five tips, odd ones the notches between them.
    const distance = corner % 2 === 0 ? radius : radius * 0.42
    const angle = (Math.PI * corner) / 5
    // The centre is lowered to 0.53 because the lower tips reach less far than the top one: with
    // radius 0.5 the star extends from 0.03 to about 0.93.
    return { x: 0.5 + distance * Math.sin(angle), y: 0.53 - distance * Math.cos(angle) }
  })
  return { color, points }
}
/**
 * Keeps the six corners from the middle line leftwards, and the closing edge runs down that line.
 * The tolerance retains corners on the line if rounding moves them slightly to the right. It is
 * painted over a pale star of the same radius, so the outlines match.
 */
const halfStar = { color: yellow, points: star(yellow, 0.5).points.filter(({ x }) => x <= 0.5 + 1e-9) }

// Icon sets, each from the lowest value to the highest

const icons = lazy((): Readonly<Record<CondFormatIconSet, readonly Icon[]>> => ({
  [CondFormatIconSet['3Arrows']]: [arrow(red, 0), arrow(yellow, 2), arrow(green, 4)],
  [CondFormatIconSet['3ArrowsGray']]: [0, 2, 4].map(direction => arrow(grey, direction)),
  [CondFormatIconSet['3Flags']]: [red, yellow, green].map(flag),
  [CondFormatIconSet['3TrafficLights1']]: [red, yellow, green].map(light),
  [CondFormatIconSet['3TrafficLights2']]: [red, yellow, green].map(rimmedLight),
  [CondFormatIconSet['3Signs']]: [
    [polygon(red, 0.5, 0.03, 0.97, 0.5, 0.5, 0.97, 0.03, 0.5)],
    [polygon(yellow, 0.5, 0.06, 0.97, 0.92, 0.03, 0.92)],
    light(green),
  ],
  [CondFormatIconSet['3Symbols']]: [
    [disc(red), ...cross(white, 0.28)],
    [disc(yellow), ...exclamation(white)],
    [disc(green), check(white)],
  ],
  [CondFormatIconSet['3Symbols2']]: [cross(red, 0.5), exclamation(yellow), [check(green)]],
  [CondFormatIconSet['4Arrows']]: [arrow(red, 0), arrow(yellow, 1), arrow(yellow, 3), arrow(green, 4)],
  [CondFormatIconSet['4ArrowsGray']]: [0, 1, 3, 4].map(direction => arrow(grey, direction)),
  [CondFormatIconSet['4TrafficLights']]: [black, red, yellow, green].map(light),
  [CondFormatIconSet['5Arrows']]: [
    arrow(red, 0),
    arrow(yellow, 1),
    arrow(yellow, 2),
    arrow(yellow, 3),
    arrow(green, 4),
  ],
  [CondFormatIconSet['5ArrowsGray']]: [0, 1, 2, 3, 4].map(direction => arrow(grey, direction)),
  [CondFormatIconSet['5Rating']]: [0, 1, 2, 3, 4].map(rating),
  [CondFormatIconSet['5Quarters']]: [0, 1, 2, 3, 4].map(quarters),
  [CondFormatIconSet['4RedToBlack']]: [black, grey, pink, red].map(light),
  [CondFormatIconSet['4Rating']]: [1, 2, 3, 4].map(rating),
  [CondFormatIconSet['3Stars']]: [[star(pale, 0.5)], [star(pale, 0.5), halfStar], [star(yellow, 0.5)]],
  [CondFormatIconSet['3Triangles']]: [
    [polygon(red, 0.05, 0.25, 0.95, 0.25, 0.5, 0.8)],
    [box(yellow, 0.08, 0.4, 0.92, 0.6)],
    [polygon(green, 0.5, 0.2, 0.95, 0.75, 0.05, 0.75)],
  ],
  [CondFormatIconSet['5Boxes']]: [0, 1, 2, 3, 4].map(boxes),
  [CondFormatIconSet.NoIcons]: [],
}))

/** Returns an icon of a set, or undefined if there is none. Index 0 is for the lowest values. */
export function conditionIcon(set: CondFormatIconSet, index: number): Icon | undefined {
  // An index beyond the end of a set and every index of `NoIcons` give undefined. `hasIcon` relies
  // on this to pass over such rules, so that another rule can supply the icon.
  return icons()[set]?.[index]
}
