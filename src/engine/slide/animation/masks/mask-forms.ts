import { platform } from '../../../common/base/platform'
import type { EffectMaskRenderer, MaskOperation } from './effect-masks'
import { shuffleTable } from './shuffle-table'

const erase: MaskOperation = 'destination-out'
const keep: MaskOperation = 'destination-in'

/** Direction of an effect: 0 reveals the picture as the progress grows, 1 hides it. */
export type MaskMode = 0 | 1

/**
 * Returns the visible part of a picture. `progress` is greater than 0 and less than 1, because neither end needs a
 * mask.
 */
export type Mask = (picture: EffectMaskRenderer, progress: number, mode: MaskMode) => EffectMaskRenderer

const round = (value: number): number => Math.trunc(value + 0.5)
const halfOfRoot = Math.SQRT1_2

// Shapes around the middle

/** Adds a shape to the path. As the progress grows, the shape grows from a point until it covers the whole picture. */
type Form = (context: CanvasRenderingContext2D, progress: number) => void

export const circle: Form = (context, progress) => {
  const { width, height } = context.canvas
  const radius = progress * width * halfOfRoot
  const [x, y] = [round(width / 2), round(height / 2)]
  context.ellipse(x, y, radius, (height / width) * radius, 0, 0, 2 * Math.PI)
}

export const diamond: Form = (context, progress) => {
  const { width, height } = context.canvas
  const [x, y, a, b] = [round(width / 2), round(height / 2), round(width * progress), round(height * progress)]
  polygon(context, [x, y - b, x + a, y, x, y + b, x - a, y])
}

export const box: Form = (context, progress) => {
  const { width, height } = context.canvas
  const [x, y] = [round((width * (1 - progress)) / 2), round((height * (1 - progress)) / 2)]
  context.rect(x, y, width - 2 * x, height - 2 * y)
}

/** Returns a mask whose shape closes in from the edges ("in") or opens from the middle ("out"). */
export function aroundMiddle(form: Form, direction: 'in' | 'out'): Mask {
  return direction === 'in'
    ? (picture, progress, mode) => picture.masked(mode === 0 ? erase : keep, path => form(path, 1 - progress))
    : (picture, progress, mode) => picture.masked(mode === 0 ? keep : erase, path => form(path, progress))
}

function cross(context: CanvasRenderingContext2D, part: number): void {
  const { width: w, height: h } = context.canvas
  const [x, y] = [round((w * part) / 2), round((h * part) / 2)]
  const upper = [x, 0, w - x, 0, w - x, y, w, y]
  const lower = [w, h - y, w - x, h - y, w - x, h, x, h, x, h - y, 0, h - y, 0, y, x, y]
  polygon(context, [...upper, ...lower])
}

export const plusGrowing: Mask = (picture, progress, mode) =>
  picture.masked(mode === 0 ? keep : erase, path => cross(path, 1 - progress))
export const plusShrinking: Mask = (picture, progress, mode) =>
  picture.masked(mode === 0 ? erase : keep, path => cross(path, progress))

function polygon(context: CanvasRenderingContext2D, points: readonly number[]): void {
  for (let i = 0; i < points.length; i += 2) context.lineTo(points[i]!, points[i + 1]!)
  context.closePath()
}

// Cells and bands

const cellCount = 6

/** Returns a mask that erases each cell from its end. Every second row is shifted by half a cell. */
export function checkerboard(isAcross: boolean): Mask {
  return (picture, progress, mode) =>
    picture.masked(erase, context => {
      const { width, height } = context.canvas
      const [along, across] = isAcross ? [width, height] : [height, width]
      const cell = along / cellCount
      const erased = cell * (mode === 0 ? 1 - progress : progress)
      for (let row = 0; row < cellCount; row++) {
        const [top, bottom] = [round((row * across) / cellCount), round(((row + 1) * across) / cellCount)]
        const shift = row % 2 === 0 ? 0 : cell / 2
        for (let column = 0; column <= cellCount; column++) {
          const end = (column + 1) * cell - shift
          const [from, to] = [round(end - erased), round(end)]
          if (isAcross) context.rect(from, top, to - from, bottom - top)
          else context.rect(top, from, bottom - top, to - from)
        }
      }
    })
}

/** Returns the start and end of each band as fractions of the picture. */
type Bands = (progress: number) => readonly (readonly [from: number, to: number])[]

/**
 * Returns a mask that reveals or hides the picture in bands. The bands are side by side if `isAcross` is true, else one
 * above the other.
 */
export function bands(isAcross: boolean, bandsAt: Bands): Mask {
  return (picture, progress, mode) =>
    picture.masked(mode === 0 ? keep : erase, context => addBands(context, isAcross, bandsAt(progress)))
}

function addBands(context: CanvasRenderingContext2D, isAcross: boolean, shares: ReturnType<Bands>): void {
  const { width, height } = context.canvas
  const length = isAcross ? width : height
  for (const [from, to] of shares) {
    const [start, end] = [round(from * length), round(to * length)]
    if (isAcross) context.rect(start, 0, end - start, height)
    else context.rect(0, start, width, end - start)
  }
}

export const fromStart: Bands = progress => [[0, progress]]
export const fromEnd: Bands = progress => [[1 - progress, 1]]
export const fromMiddle: Bands = progress => [[(1 - progress) / 2, (1 + progress) / 2]]
export const fromEdges: Bands = progress => [
  [0, progress / 2],
  [1 - progress / 2, 1],
]
export const blinds: Bands = progress =>
  Array.from({ length: cellCount }, (_, band) => [band / cellCount, (band + progress) / cellCount])

/** Returns a mask of thin bars that disappear in the order of `shuffleTable`, or appear in the reverse order. */
export function randomBars(isAcross: boolean): Mask {
  return (picture, progress, mode) => {
    const count = round((mode === 0 ? 1 - progress : progress) * shuffleTable.length)
    const bars = shuffleTable.slice(0, count).map(bar => [bar, bar + 1].map(edge => edge / shuffleTable.length))
    return picture.masked(erase, context =>
      addBands(
        context,
        isAcross,
        bars.map(([from = 0, to = 0]) => [from, to]),
      ),
    )
  }
}

const cellSide = 10

/** Reveals or hides the picture in small dots, whose pattern repeats every ten pixels. */
export const dissolve: Mask = (picture, progress, mode) => {
  const count = round((mode === 0 ? 1 - progress : progress) * shuffleTable.length)
  const tile = platform.createCanvas(cellSide, cellSide)
  const tileContext = tile.getContext('2d')
  shuffleTable.slice(0, count).forEach((entry, index) => {
    const [x, y] = [Math.floor(entry / cellSide), index % cellSide]
    // A dot that crosses an edge of the tile continues at the opposite edge.
    for (const left of [x - 1, x]) {
      for (const top of [y - 1, y]) {
        tileContext?.fillRect((left + cellSide) % cellSide, (top + cellSide) % cellSide, 1, 1)
      }
    }
  })
  return picture.painted(erase, context => {
    const pattern = context.createPattern(tile, 'repeat')
    if (!pattern) return
    context.fillStyle = pattern
    context.fillRect(0, 0, context.canvas.width, context.canvas.height)
  })
}

// Stairs

const stairCount = 16

/** Stairs that limit the erased area. All lengths are fractions of the picture. */
interface Stairs {
  /** Returns the first point of the stairs. `length` grows with the progress. */
  readonly start: (length: number) => readonly [x: number, y: number]
  /** Direction of the stairs: 1 is right or down, -1 is left or up. */
  readonly step: readonly [x: number, y: number]
  /** Whether each step goes down first, then across. */
  readonly isDownFirst: boolean
  /** Points that lead from the end of the stairs around the erased area, as alternating x and y. */
  readonly around: readonly number[]
}

export const fromTopRight: Stairs = {
  start: length => [1 - length, 0],
  step: [1, 1],
  isDownFirst: true,
  around: [1, 2, -1, 2, -1, 0],
}
export const fromTopLeft: Stairs = {
  start: length => [length, 0],
  step: [-1, 1],
  isDownFirst: true,
  around: [0, 2, 2, 2, 1, 0],
}
export const fromBottomRight: Stairs = {
  start: length => [1, 1 - length],
  step: [-1, 1],
  isDownFirst: false,
  around: [-1, 1, -1, -1, 1, -1],
}
/** Stairs that erase only the corner at the top right. */
const hidingTopRight: Stairs = { ...fromTopRight, around: [1, 0] }

function eraseStairs(picture: EffectMaskRenderer, progress: number, stairs: Stairs): EffectMaskRenderer {
  const { start, step, isDownFirst, around } = stairs
  const steps = round(2 * stairCount * progress)
  const [x, y] = start(steps / stairCount)
  const shares = [x, y]
  const [acrossStep, downStep] = [step[0] / stairCount, step[1] / stairCount]
  for (let i = 0, across = x, down = y; i < steps; i++) {
    if (isDownFirst) shares.push(across, down + downStep)
    else shares.push(across + acrossStep, down)
    shares.push((across += acrossStep), (down += downStep))
  }
  shares.push(...around)
  return picture.masked(erase, context => {
    const { width, height } = context.canvas
    polygon(
      context,
      shares.map((share, index) => share * (index % 2 === 0 ? width : height)),
    )
  })
}

export function revealing(stairs: Stairs): Mask {
  return (picture, progress, mode) => eraseStairs(picture, mode === 0 ? progress : 1 - progress, stairs)
}

export const stripsUpRight: Mask = (picture, progress, mode) =>
  eraseStairs(picture, mode === 0 ? 1 - progress : progress, hidingTopRight)

// Sectors

const upwards = -Math.PI / 2

function addSector(context: CanvasRenderingContext2D, from: number, to: number): void {
  const { width, height } = context.canvas
  const [x, y] = [round(width / 2), round(height / 2)]
  context.moveTo(x, y)
  // Half a diagonal reaches the corners.
  context.arc(x, y, Math.ceil(Math.hypot(width, height) / 2) + 1, from, to)
  context.closePath()
}

export const wedge: Mask = (picture, progress, mode) => {
  const angle = progress * Math.PI
  return picture.masked(mode === 0 ? keep : erase, path => addSector(path, upwards - angle, upwards + angle))
}

const mostSpokes = 100

export function wheel(spokes: number): Mask {
  const count = Math.min(Math.max(Math.trunc(spokes) || 1, 1), mostSpokes)
  return (picture, progress, mode) =>
    picture.masked(mode === 0 ? keep : erase, path => {
      const step = (2 * Math.PI) / count
      for (let spoke = 0; spoke < count; spoke++) {
        const start = upwards + spoke * step
        addSector(path, start, start + step * progress)
      }
    })
}

// Moving pictures

/** Returns a mask that moves the picture in from a side, or out to it. -1 is left or top, 1 is right or bottom. */
export function sliding(x: number, y: number): Mask {
  return (picture, progress, mode) => {
    const away = mode === 0 ? 1 - progress : progress
    const { width, height } = picture.canvas
    return picture.moved(round(x * away * width), round(y * away * height))
  }
}
