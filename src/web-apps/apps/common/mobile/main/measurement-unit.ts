import { LanguageInfo } from '../lang/language-info'
import { MetricUnit } from '../utils/metric'

/** Information from the host about where the user is. */
interface Place {
  /** Country code, such as "us". */
  readonly location?: string
  /** Language tag or language code, such as "de-DE" or "1031". */
  readonly region?: string
  readonly lang: string
}

/** Returns inches for Canada and the United States, or undefined if the current unit stays. */
export function unitOfPlace({ location, region, lang }: Place, browserLanguage: string): MetricUnit | undefined {
  const country = location || (region ? countryOf(tagOfRegion(region)) : countryOf(lang) || countryOf(browserLanguage))
  return /^(ca|us)$/i.test(country) ? MetricUnit.Inch : undefined
}

function tagOfRegion(region: string): string {
  const [tag] = LanguageInfo.getLocalLanguageName(Number(region))
  return tag || region
}

/** Returns the last part of a language tag, such as "US", or an empty string if the tag has no country. */
function countryOf(tag: string): string {
  const parts = tag.split(/[-_]/)
  return parts.length > 1 ? (parts.at(-1) ?? '') : ''
}
