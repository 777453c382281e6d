/** Newer names of older functions, whose modules must be loaded first. */
import { FunctionRegistry, registerFunctions } from '../../function-registry'
import './continuous-distributions'
import './criteria-counts'
import './discrete-distributions'
import './paired-data'
import './rank-functions'
import './summaries'
import './tests'

/**
 * Each key is the name to add, and its value is the name under which the function is already
 * registered.
 */
const olderNames: Readonly<Record<string, string>> = {
  'BETA.INV': 'BETAINV',
  'BINOM.DIST': 'BINOMDIST',
  'BINOM.INV': 'CRITBINOM',
  'CHISQ.DIST.RT': 'CHIDIST',
  'CHISQ.INV.RT': 'CHIINV',
  'CHISQ.TEST': 'CHITEST',
  'CONFIDENCE.NORM': 'CONFIDENCE',
  'F.DIST.RT': 'FDIST',
  'F.INV.RT': 'FINV',
  'F.TEST': 'FTEST',
  'FORECAST.LINEAR': 'FORECAST',
  'GAMMA.DIST': 'GAMMADIST',
  'GAMMA.INV': 'GAMMAINV',
  'GAMMALN.PRECISE': 'GAMMALN',
  'LOGNORM.INV': 'LOGINV',
  'MODE.SNGL': 'MODE',
  'NORM.DIST': 'NORMDIST',
  'NORM.INV': 'NORMINV',
  'NORM.S.INV': 'NORMSINV',
  'POISSON.DIST': 'POISSON',
  'QUARTILE.INC': 'QUARTILE',
  'RANK.EQ': 'RANK',
  'STDEV.P': 'STDEVP',
  'STDEV.S': 'STDEV',
  'T.INV.2T': 'TINV',
  'T.TEST': 'TTEST',
  'VAR.P': 'VARP',
  'VAR.S': 'VAR',
  'WEIBULL.DIST': 'WEIBULL',
  'Z.TEST': 'ZTEST',
}

// The lookup runs while this module loads, so the older functions must be registered by then,
// which the imports ensure. Each entry is a copy with another name and mark. It shares `evaluate`
// with the older function, so a change there applies to both names.
registerFunctions(
  'Statistical',
  Object.entries(olderNames).map(([name, older]) => ({ ...FunctionRegistry.find(older)!, name, isNewer: true })),
)
