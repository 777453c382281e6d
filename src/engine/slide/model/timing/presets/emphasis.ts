/*
 * Maps the numbers of emphasis effects to builders that assemble nodes from the shared building
 * blocks. A builder reads at most the option of the request and ignores the subtype, and missing
 * or unusable numbers fall back to a usual value.
 */
import {
  animate,
  colorTo,
  lightnessBy,
  opacityEffect,
  scaleBy,
  setValue,
  turnBy,
  visibility,
  type PresetBuilder,
  type PresetOption,
} from './preset-parts'

const length = 2000
const lightnessStep = 12_500

/** Returns the option as a number, or `usual` if the option is missing or not a number. */
function numberOf(option: PresetOption | undefined, usual: number): number {
  // Numeric strings such as "1.5" work too, while text such as "#ff0000" becomes NaN and gives
  // `usual`.
  const value = Number(option ?? usual)
  return Number.isFinite(value) ? value : usual
}

/**
 * Turns relative to the previous position, in degrees. They add up to 0, passing through 2, -2, 2
 * and -2, so the drawing ends upright.
 */
const tilts = [2, -4, 4, -4, 2]

/** Builders of emphasis effects by their numbers in files. */
export const emphases: ReadonlyMap<number, PresetBuilder> = new Map<number, PresetBuilder>([
  [
    1,
    ({ option }) => [colorTo('fillcolor', option, length), setValue('fill.type', 'solid'), setValue('fill.on', 'true')],
  ],
  [6, ({ option }) => [scaleBy(numberOf(option, 1.5), { duration: length })]],
  [7, ({ option }) => [colorTo('stroke.color', option, length), setValue('stroke.on', 'true')]],
  [8, ({ option }) => [turnBy(numberOf(option, 360), { duration: length })]],
  [9, ({ option }) => [opacityEffect(Math.min(Math.max(numberOf(option, 0.5), 0), 1), length)]],
  [24, () => [lightnessBy('fillcolor', -lightnessStep, length)]],
  [26, () => [scaleBy(1.05, { duration: length, autoReverse: true })]],
  [30, () => [lightnessBy('fillcolor', lightnessStep, length)]],
  [
    32,
    () => {
      // Five turns share 2000 ms, so each lasts 400 ms and they start at 0, 400, 800, 1200 and
      // 1600.
      const duration = length / tilts.length
      return tilts.map((degrees, index) => turnBy(degrees, { duration, delay: index * duration }))
    },
  ],
  [
    35,
    () => [
      animate(
        visibility,
        [
          [0, 'hidden'],
          [0.5, 'visible'],
          [1, 'visible'],
        ],
        { duration: length },
      ),
    ],
  ],
])
