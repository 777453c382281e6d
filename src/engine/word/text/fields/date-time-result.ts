/*
 * Writes a date and time as the text of a field. The moment becomes a serial number, with whole
 * days before the point and the time of day after it, which the number format for the field's
 * picture then turns into text. A field without a picture, or with an invalid one, gives an empty
 * text.
 */
import { platform } from '../../../common/base/platform'
import { findLocale } from '../../../cell/format/locales'
import { NumberFormatCache, NumberFormatSyntax } from '../../../cell/format/number-format'
import { DateSystem, serialOfDay } from '../../../cell/format/serial-date'
import { compiledRunProps } from '../paragraph/compiled-props'
import { lastRunOf, type TextField } from './field-manager'

const millisecondsPerMinute = 60_000
const secondsPerDay = 86_400
const americanEnglish = 1033

/** The moment as the field's picture and the language at its end write it; now, without a given one, which counts as UTC. */
export function calcDateTimeResult(field: TextField, given?: Date): string {
  const pattern = field.instruction.given('@')
  if (pattern === undefined) return ''
  const run = lastRunOf(field)
  const language = (run && compiledRunProps(run).Lang.Val) || americanEnglish
  const format = NumberFormatCache.get(pattern, NumberFormatSyntax.FieldDatePattern)
  if (!format.valid) return ''
  // A language without a locale falls back to 1033, as does a missing or zero `Lang` above.
  const locale = findLocale(language) ?? findLocale(americanEnglish)
  return format.formatToText(serialOf(given), { locale, dateSystem: DateSystem.From1900, withoutCache: true })
}

function serialOf(given: Date | undefined): number {
  const now = new Date(platform.now())
  // Shifts the moment so that the UTC getters below read local time: an offset of -120 adds two
  // hours. At 18:00 the fraction is 64800 / 86400 = 0.75.
  const time = given ?? new Date(now.getTime() - now.getTimezoneOffset() * millisecondsPerMinute)
  const day = serialOfDay(time.getUTCFullYear(), time.getUTCMonth() + 1, time.getUTCDate(), DateSystem.From1900)
  const seconds = 3600 * time.getUTCHours() + 60 * time.getUTCMinutes() + time.getUTCSeconds()
  return (day ?? 0) + seconds / secondsPerDay
}
