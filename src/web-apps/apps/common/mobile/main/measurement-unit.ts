import { LanguageInfo } from '../lang/language-info'
import { MetricUnit } from '../utils/metric'

/** What the host says about where the user is. */
interface Place {
  /** A country. */
  readonly location?: string
  /** A language tag or its number. */
  readonly region?: string
  readonly lang: string
}

/** Canada and the United States measure in inches; undefined leaves the unit as it is. */
export function unitOfPlace({ location, region, lang }: Place, browserLanguage: string): MetricUnit | undefined {
  const country = location || (region ? countryOf(tagOfRegion(region)) : countryOf(lang) || countryOf(browserLanguage))
  return /^(ca|us)$/i.test(country) ? MetricUnit.Inch : undefined
}

function tagOfRegion(region: string): string {
  const [tag] = LanguageInfo.getLocalLanguageName(Number(region))
  return tag || region
}

/** The last part of a language tag; empty when it names no country. */
function countryOf(tag: string): string {
  const parts = tag.split(/[-_]/)
  return parts.length > 1 ? (parts.at(-1) ?? '') : ''
}
