/*
 * Builds entrance and exit effects from one shared table, so that an exit is its entrance played
 * backwards. The table turns a subtype into an `Appearance`, `playAppearance` turns that into
 * animation nodes for the wanted direction, and `presets` adds the node that shows or hides the
 * drawing. The subtype is a set of flags for some effects, but a plain count for the wheel.
 */
import type { TimeNode } from '../time-node-props'
import { animate, filterEffect, setValue, visibility, type PresetBuilder } from './preset-parts'

/** Flags for sides of the slide and for directions. A corner is the sum of two sides. */
const Side = { top: 1, right: 2, bottom: 4, left: 8, vertical: 5, horizontal: 10, in: 16, out: 32 } as const
const length = 500

/** What a drawing does while it appears. It is played backwards when the drawing disappears. */
interface Appearance {
  readonly filter?: string
  /** Formula for the start value of each attribute, or all its values with their fractions of the duration. */
  readonly from?: Readonly<Record<string, string | readonly (readonly [share: number, formula: string])[]>>
  /** Formulas that change the interpolated values of attributes. */
  readonly formulas?: Readonly<Record<string, string>>
}

/** Returns the formula for the value that an attribute has without the animation. */
const restOf = (attribute: string): string => (attribute === 'style.rotation' ? '0' : `#${attribute}`)

function playAppearance({ filter, from = {}, formulas = {} }: Appearance, appears: boolean): TimeNode[] {
  const moves = Object.entries(from).map(([attribute, startOrValues]) => {
    const rest = restOf(attribute)
    const values =
      typeof startOrValues === 'string'
        ? ([
            [0, startOrValues],
            [1, rest],
          ] as const)
        : startOrValues
    // For an exit, each share becomes its distance from the end, and the reversal puts the shares
    // back in ascending order. A bounce value at 0.65 moves to 0.35, and a fly-in from the left
    // ends at the left instead of starting there.
    const ordered = appears ? values : values.map(([share, value]) => [1 - share, value] as const).reverse()
    return animate(attribute, ordered, { duration: length }, formulas[attribute])
  })
  return filter ? [filterEffect(filter, appears, length), ...moves] : moves
}

function side(subtype: number, names: readonly [left: string, right: string, top: string, bottom: string]): string {
  const [left, right, top, bottom] = names
  // Only one side is returned, so a corner is reduced: 9, top and left, gives left. A subtype
  // without a side flag gives bottom.
  return subtype & Side.left ? left : subtype & Side.right ? right : subtype & Side.top ? top : bottom
}

/**
 * Only the exact value 32 means out. Other subtypes, including 0, mean in.
 */
const inOrOut = (subtype: number): string => (subtype === Side.out ? 'out' : 'in')
const acrossOrDown = (subtype: number): string => (subtype === Side.vertical ? 'vertical' : 'horizontal')

/** Moves a drawing in from outside the slide, from a side or a corner. */
function fly(subtype: number): Appearance {
  // Keeps only the side flags. If none is left, as with 0 or 16, the drawing comes from the
  // bottom.
  const known = subtype & (Side.top | Side.right | Side.bottom | Side.left) || Side.bottom
  // An axis without a flag starts at its own resting value and doesn't move. Subtype 9 sets both
  // axes, so the drawing comes from the top left corner.
  const x = known & Side.left ? '0-#ppt_w/2' : known & Side.right ? '1+#ppt_w/2' : '#ppt_x'
  const y = known & Side.top ? '0-#ppt_h/2' : known & Side.bottom ? '1+#ppt_h/2' : '#ppt_y'
  return { from: { ppt_x: x, ppt_y: y } }
}

function strips(subtype: number): string {
  // Missing flags mean down and left, so 0 gives `downLeft` and 3 gives `upRight`.
  const isRight = (subtype & Side.right) !== 0
  return `${subtype & Side.top ? 'up' : 'down'}${isRight ? 'Right' : 'Left'}`
}

/**
 * Keys are sums of `Side` flags: 21 is in plus vertical (16 + 5), and 42 is out plus horizontal
 * (32 + 10).
 */
const splits: ReadonlyMap<number, string> = new Map([
  [21, 'inVertical'],
  [26, 'inHorizontal'],
  [37, 'outVertical'],
  [42, 'outHorizontal'],
])

const growing = { ppt_w: '0', ppt_h: '0' }
/**
 * Unlike a single start formula, a list gets no resting value added, so it must itself end with
 * `#ppt_y` at 1. The shares must ascend, and the offsets shrink from .4 to .12 to .03 as the
 * bounce dies down.
 */
const bounces = [
  [0, '#ppt_y-.4'],
  [0.5, '#ppt_y'],
  [0.65, '#ppt_y-.12'],
  [0.8, '#ppt_y'],
  [0.9, '#ppt_y-.03'],
  [1, '#ppt_y'],
] as const

/** Builders by the effect's number in files. Entrances and exits have the same numbers. */
const appearances: ReadonlyMap<number, (subtype: number) => Appearance> = new Map<
  number,
  (subtype: number) => Appearance
>([
  [1, () => ({})],
  [2, fly],
  [3, subtype => ({ filter: `blinds(${acrossOrDown(subtype)})` })],
  [4, subtype => ({ filter: `box(${inOrOut(subtype)})` })],
  [5, subtype => ({ filter: `checkerboard(${subtype === Side.vertical ? 'down' : 'across'})` })],
  [6, subtype => ({ filter: `circle(${inOrOut(subtype)})` })],
  [8, subtype => ({ filter: `diamond(${inOrOut(subtype)})` })],
  [9, () => ({ filter: 'dissolve' })],
  [10, () => ({ filter: 'fade' })],
  [12, subtype => ({ filter: `slide(from${side(subtype, ['Left', 'Right', 'Top', 'Bottom'])})` })],
  [13, subtype => ({ filter: `plus(${inOrOut(subtype)})` })],
  [14, subtype => ({ filter: `randombar(${acrossOrDown(subtype)})` })],
  [16, subtype => ({ filter: `barn(${splits.get(subtype) ?? 'inVertical'})` })],
  [18, subtype => ({ filter: `strips(${strips(subtype)})` })],
  [20, () => ({ filter: 'wedge' })],
  [21, subtype => ({ filter: `wheel(${subtype || 1})` })],
  [22, subtype => ({ filter: `wipe(${side(subtype, ['left', 'right', 'up', 'down'])})` })],
  [23, subtype => ({ from: subtype === Side.out ? { ppt_w: '4*#ppt_w', ppt_h: '4*#ppt_h' } : growing })],
  [25, () => ({ filter: 'fade', from: { ...growing, ppt_x: '#ppt_x+.3', 'style.rotation': '180' } })],
  [26, () => ({ from: { ppt_x: '#ppt_x-.2', ppt_y: bounces } })],
  [31, () => ({ filter: 'fade', from: { ...growing, 'style.rotation': '90' } })],
  [42, () => ({ filter: 'fade', from: { ppt_y: '#ppt_y+.1' } })],
  [45, () => ({ filter: 'fade', from: { ppt_w: '0' }, formulas: { ppt_w: '#ppt_w*sin(2.5*pi*$/#ppt_w)' } })],
  [47, () => ({ filter: 'fade', from: { ppt_y: '#ppt_y-.1' } })],
  [53, () => ({ filter: 'fade', from: growing })],
])

function presets(appears: boolean): ReadonlyMap<number, PresetBuilder> {
  return new Map(
    [...appearances].map(([id, appearance]) => {
      // The table entry is called anew for each request, because the appearance depends on the
      // subtype.
      const build: PresetBuilder = ({ subtype }) => {
        const moves = playAppearance(appearance(subtype), appears)
        // The drawing is made visible at time 0, since the moves would otherwise play on a hidden
        // drawing.
        if (appears) return [setValue(visibility, 'visible'), ...moves]
        // Hiding waits until the moves are nearly over. `setValue` lasts 1 ms, so a delay of 499
        // makes it end with them at 500. Effect 1 has no moves and hides at once.
        return [...moves, setValue(visibility, 'hidden', moves.length > 0 ? length - 1 : 0)]
      }
      return [id, build]
    }),
  )
}

export const entrances = presets(true)
export const exits = presets(false)
