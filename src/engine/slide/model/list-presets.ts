import type { BulletChoice } from '../../common/drawing/control/commands/interface-records'
import { listPresets } from '../../word/document/list-preset-names'

/** Numbers of the bullets in the gallery, in the order of `listPresets.bullets`. */
const signs = [1, 2, 3, 8, 6, 5, 7]

const none: BulletChoice = { type: -1, subtype: -1 }
const choices: ReadonlyMap<string, BulletChoice> = new Map([
  ['', none],
  ...listPresets.bullets.map((preset, index) => [preset, { type: 0, subtype: signs[index] ?? 1 }] as const),
  ...listPresets.numbers.map((preset, index) => [preset, { type: 1, subtype: index + 1 }] as const),
])

/** Returns the bullet for a list preset, or undefined if only text documents have that list. */
export function bulletOfPreset(preset: string): BulletChoice | undefined {
  return choices.get(preset)
}

/** Returns the list preset of a bullet: "" for no bullet, undefined if it is none of the presets. */
export function presetOfBullet({ type, subtype }: BulletChoice): string | undefined {
  for (const [preset, choice] of choices) if (choice.type === type && choice.subtype === subtype) return preset
  return undefined
}
