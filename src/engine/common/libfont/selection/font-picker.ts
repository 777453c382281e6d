/*
 * Chooses the font that differs least from a request by adding up a penalty for each difference.
 * `selectBestFont` scores the fonts in order with `computeFontPenalty`, which sums the results of
 * the helpers for PANOSE classes, ranges, names and family classes. Penalties are never negative,
 * and 0 means that nothing requested differs. The sizes of the numbers set the priorities: an
 * unrelated name costs 10000, a wrong PANOSE family at least 1000, a wrong style 100.
 */
import { areFontAliases } from './font-aliases'
import { OpenTypeFormat, type FontInfo, type RangeBits } from './font-info'

/** Generic family in a font table: serif, sans serif, fixed pitch, handwriting or ornamental. */
type GenericFamily = 'roman' | 'swiss' | 'modern' | 'script' | 'decorative'

type Metric = 'averageCharWidth' | 'ascent' | 'descent' | 'lineGap' | 'xHeight' | 'capHeight'

/** Properties of the wanted font. Missing fields have no influence on the selection. */
export interface FontSelectionRequest extends Partial<
  Pick<
    FontInfo,
    | 'name'
    | 'panose'
    | 'ranges'
    | 'fixedPitch'
    | 'weight'
    | 'width'
    | 'bold'
    | 'italic'
    | 'familyClass'
    | 'format'
    | Metric
  >
> {
  readonly alternativeName?: string
  /** Only used if there is no family class. */
  readonly genericFamily?: GenericFamily
}

interface FontPenalty {
  readonly total: number
  /**
   * Part of `total`, kept apart so that `nameFirst` can recognize an exact name, which has the
   * penalty 0.
   */
  readonly name: number
}

interface PickOptions {
  /** Index of the font that is selected if no other is better. */
  readonly preferred?: number
  /** Whether fonts with the requested name are selected before all others. */
  readonly nameFirst?: boolean
}

/**
 * Returns the index of the font with the lowest penalty, or -1 if there are no fonts. The first one is selected if
 * several are equal.
 */
export function selectBestFont(
  request: FontSelectionRequest,
  fonts: readonly FontInfo[],
  options: PickOptions = {},
): number {
  const bitPenalties = prepareBitPenalties(request)
  let best = -1
  let bestTotal = Infinity
  let onlyNamed = false
  for (const [index, font] of fonts.entries()) {
    const penalty = computeFontPenalty(font, request, bitPenalties)
    // From the first font with the exact name on, other fonts no longer count. The best total is
    // reset because an earlier font with another name may have a lower one, which would otherwise
    // keep the named font out.
    if (options.nameFirst && penalty.name === 0 && !onlyNamed) {
      onlyNamed = true
      bestTotal = Infinity
    }
    if (penalty.total < bestTotal && (!onlyNamed || penalty.name === 0)) {
      best = index
      bestTotal = penalty.total
    }
    // No later font can be better than 0, and a total of 0 includes a name penalty of 0, so
    // `nameFirst` is satisfied too.
    if (bestTotal === 0) break
  }
  const preferred = fonts[options.preferred ?? -1]
  // The preferred font is scored again because the loop keeps no scores and may have stopped
  // before reaching it. An index of -1, as from `findIndex`, gives no font here.
  const isAsGood = preferred && computeFontPenalty(preferred, request, bitPenalties).total === bestTotal
  return isAsGood ? options.preferred! : best
}

const firstCodePageBit = 128
/**
 * Code page bits of Hebrew, Arabic, Thai, Japanese, simplified Chinese, Korean and traditional Chinese. Few fonts can
 * replace a font for these.
 */
const rareCodePageBits = [5, 6, 16, 17, 18, 19, 20].map(bit => firstCodePageBit + bit)
const rareCodePagePenalty = 1000

/** Minimum penalties for requested ranges that a font lacks, by range number. */
type BitPenalties = ReadonlyMap<number, number>

function prepareBitPenalties({ ranges }: FontSelectionRequest): BitPenalties {
  // The upper bits of the number select the field and the lower five the bit in it: Japanese is
  // 128 + 17 = 145, which is bit 17 of field 4.
  const requested = rareCodePageBits.filter(bit => ranges && (ranges[bit >> 5]! >>> (bit & 31)) & 1)
  return new Map(requested.map(bit => [bit, rareCodePagePenalty]))
}

export function computeFontPenalty(
  font: FontInfo,
  request: FontSelectionRequest,
  bitPenalties: BitPenalties,
): FontPenalty {
  let total = 0
  if (request.panose) total += panosePenalty(font.panose, request.panose)
  // So far `total` holds just the PANOSE penalty. If that is 1000 or more, a missing range costs
  // 50 instead of 10, so this line must stay directly after the PANOSE step.
  if (request.ranges) total += rangesPenalty(font.ranges, request.ranges, total >= 1000 ? 50 : 10, 10, bitPenalties)
  if (request.fixedPitch !== undefined && request.fixedPitch !== font.fixedPitch) total += 500

  const names = [request.name, request.alternativeName].filter(name => name !== undefined)
  const name = names.length > 0 ? Math.min(...names.map(requestedName => namePenalty(requestedName, font.name))) : 0
  total += name
  // For this name, a font with a similar name is judged by the name alone, and what was added
  // before is dropped. Cambria still qualifies with 1000, because its name is contained in the
  // requested one.
  if (request.name === 'Cambria Math' && name < 1500) return { total: name, name }

  if (request.weight !== undefined) total += Math.trunc(Math.abs(request.weight - font.weight) / 10)
  if (request.width !== undefined) total += Math.abs(request.width - font.width) * 50
  if (request.bold !== undefined && request.bold !== font.bold) total += 100
  if (request.italic !== undefined && request.italic !== font.italic) total += 100
  if (request.familyClass !== undefined) total += familyClassPenalty(font.familyClass, request.familyClass)
  else if (request.genericFamily && !isOfFamily(font, request.genericFamily)) total += 100
  if ((request.format ?? OpenTypeFormat) !== font.format) total += 100
  for (const metric of metrics) {
    const requested = request[metric]
    if (requested !== undefined) total += Math.min(100, Math.trunc(Math.abs(requested - font[metric]) / 10))
  }
  return { total, name }
}

const metrics: readonly Metric[] = ['averageCharWidth', 'ascent', 'descent', 'lineGap', 'xHeight', 'capHeight']

/**
 * A requested class of 0 accepts any value. Verdana's classes requested from Arial differ by 1, 3,
 * 2 and 2 after the first position, which gives 800. `offered` must be as long as `requested`, or
 * the sum becomes NaN.
 */
function panosePenalty(offered: readonly number[], requested: readonly number[]): number {
  return requested.reduce(
    (sum, digit, position) =>
      digit === 0 ? sum : sum + Math.abs(digit - offered[position]!) * (position === 0 ? 1000 : 100),
    0,
  )
}

function rangesPenalty(
  offered: RangeBits,
  requested: RangeBits,
  missPenalty: number,
  extraPenalty: number,
  bitPenalties: BitPenalties,
): number {
  // Without this, a request with empty ranges would charge a font for every range that it offers.
  if (requested.every(bits => bits === 0)) return 0
  let penalty = 0
  for (let bit = 0; bit < 192; bit++) {
    const isRequested = (requested[bit >> 5]! >>> (bit & 31)) & 1
    const isOffered = (offered[bit >> 5]! >>> (bit & 31)) & 1
    if (isRequested && !isOffered) penalty += Math.max(missPenalty, bitPenalties.get(bit) ?? 0)
    else if (isOffered && !isRequested) penalty += extraPenalty
  }
  return penalty
}

export function namePenalty(requested: string, candidate: string): number {
  if (requested === '') return 0
  if (candidate === '') return 10000
  if (requested === candidate) return 0
  const reducedRequest = reduceName(requested)
  const offered = reduceName(candidate)
  if (reducedRequest === offered) return 100
  const isAlias = areFontAliases(requested, candidate)
  if (requested.includes(candidate) || candidate.includes(requested)) return isAlias ? 700 : 1000
  if (isAlias) return 999
  // Reached for names that differ in case, as `includes` above is case-sensitive: "ARIAL NARROW"
  // for Arial has 6 extra letters and costs 2060. The check for an empty name is needed because
  // every string starts with one.
  if (offered !== '' && reducedRequest.startsWith(offered)) return 2000 + 10 * (reducedRequest.length - offered.length)
  return 10000
}

const reduceName = (name: string) => name.replace(/[\s,-]/g, '').toLowerCase()

function familyClassPenalty(offered: number, requested: number): number {
  if (offered === requested) return 0
  return offered >> 8 === requested >> 8 ? 10 : 100
}

const familyClasses: Readonly<Record<Exclude<GenericFamily, 'modern'>, readonly number[]>> = {
  roman: [1, 2, 3, 4, 5, 7],
  swiss: [8],
  decorative: [9],
  script: [10],
}

function isOfFamily(font: FontInfo, family: GenericFamily): boolean {
  return family === 'modern' ? font.fixedPitch : familyClasses[family].includes(font.familyClass >> 8)
}
