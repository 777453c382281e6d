import { scriptCodes, scripts } from './tables'

/** The ISO 15924 code of a Unicode script, such as "Latn". */
export type Script = string

/** Signs of several scripts, and marks that take the script of the character before them. */
export const CommonScript: Script = 'Zyyy'
export const InheritedScript: Script = 'Zinh'

/** "Zzzz" for private characters and for code points that stand for nothing yet. */
export function getScript(codePoint: number): Script {
  return scriptCodes[scripts.get(codePoint)]!
}

/** How a line of a script runs; some old scripts were written in either direction. */
type ScriptDirectionClass = 'leftToRight' | 'rightToLeft' | 'undetermined'

const rightToLeftScripts = new Set(
  (
    'Adlm Arab Armi Avst Chrs Cprt Elym Gara Hatr Hebr Khar Lydi Mand Mani Mend Merc Mero Narb Nbat Nkoo Orkh Ougr ' +
    'Palm Phli Phlp Phnx Prti Rohg Samr Sarb Sidt Sogd Sogo Syrc Thaa Yezi'
  ).split(' '),
)
const undeterminedScripts = new Set(['Hung', 'Ital', 'Runr'])

export function getScriptDirectionClass(script: Script): ScriptDirectionClass {
  if (rightToLeftScripts.has(script)) return 'rightToLeft'
  return undeterminedScripts.has(script) ? 'undetermined' : 'leftToRight'
}
