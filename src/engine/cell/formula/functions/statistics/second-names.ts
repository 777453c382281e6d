/** Newer names of older functions. The libraries of those are loaded before. */
import { FunctionRegistry, registerFunctions } from '../../function-registry'
import './criteria-counts'
import './rank-functions'
import './summaries'

const olderNames: Readonly<Record<string, string>> = {
  'MODE.SNGL': 'MODE',
  'QUARTILE.INC': 'QUARTILE',
  'RANK.EQ': 'RANK',
  'STDEV.P': 'STDEVP',
  'STDEV.S': 'STDEV',
  'VAR.P': 'VARP',
  'VAR.S': 'VAR',
}

registerFunctions(
  'Statistical',
  Object.entries(olderNames).map(([name, older]) => ({ ...FunctionRegistry.find(older)!, name, isNewer: true })),
)
