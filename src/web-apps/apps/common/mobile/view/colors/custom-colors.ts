/** The colours that the user has mixed himself: six hex digits, the oldest first. */

import type { MobileLocalStorage } from '../../services/contracts'

const STORED_COLORS = 'mobile-custom-colors'

export function customColors(storage: MobileLocalStorage): readonly string[] {
  const colors = (storage.getItem(STORED_COLORS) ?? '').toLowerCase().split(',')
  return colors.filter(color => /^[\da-f]{6}$/.test(color))
}

/** Answers the new list, which holds `count` colours at most. */
export function addCustomColor(storage: MobileLocalStorage, color: string, count: number): readonly string[] {
  const colors = [...customColors(storage), color.replace('#', '').toLowerCase()].slice(-count)
  storage.setItem(STORED_COLORS, colors.join(','), true)
  return colors
}

/** Where the colour wheel begins. An automatic colour comes as "rgb(1, 2, 3)". */
export function startColor(current: string | undefined, automatic?: string): string {
  const channels = /^rgb\((.*?), ?(.*?), ?(.*?)\)$/.exec(automatic ?? '')?.slice(1)
  if (channels) return channels.map(twoDigits).join('')
  return !current || current === 'transparent' ? 'ffffff' : current.replace('#', '')
}

function twoDigits(channel: string): string {
  const value = Number.parseInt(channel, 10)
  return Number.isNaN(value) ? '00' : value.toString(16).padStart(2, '0')
}
