/** Colours that the user has mixed: six hex digits each, the oldest first. */

import type { MobileLocalStorage } from '../../services/contracts'

const STORED_COLORS = 'mobile-custom-colors'

export function customColors(storage: MobileLocalStorage): readonly string[] {
  const colors = (storage.getItem(STORED_COLORS) ?? '').toLowerCase().split(',')
  return colors.filter(color => /^[\da-f]{6}$/.test(color))
}

/** Stores a colour and returns the new list, which has at most `count` colours. */
export function addCustomColor(storage: MobileLocalStorage, color: string, count: number): readonly string[] {
  const colors = [...customColors(storage), color.replace('#', '').toLowerCase()].slice(-count)
  storage.setItem(STORED_COLORS, colors.join(','), true)
  return colors
}

/**
 * Returns the colour with which the colour wheel starts. `automatic`, such as "rgb(1, 2, 3)", takes precedence over
 * `current`.
 */
export function startColor(current: string | undefined, automatic?: string): string {
  const channels = /^rgb\((.*?), ?(.*?), ?(.*?)\)$/.exec(automatic ?? '')?.slice(1)
  if (channels) return channels.map(twoDigits).join('')
  return !current || current === 'transparent' ? 'ffffff' : current.replace('#', '')
}

function twoDigits(channel: string): string {
  const value = Number.parseInt(channel, 10)
  return Number.isNaN(value) ? '00' : value.toString(16).padStart(2, '0')
}
