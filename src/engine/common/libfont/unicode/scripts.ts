import { scriptCodes, scripts } from './tables'

/** ISO 15924 code of a Unicode script, such as "Latn". */
export type Script = string

/** Code for characters that are used in several scripts. */
export const CommonScript: Script = 'Zyyy'
/** Code for combining marks, which have the script of the character before them. */
export const InheritedScript: Script = 'Zinh'

/** Returns the script of a code point, or "Zzzz" if it is private or unassigned. */
export function getScript(codePoint: number): Script {
  return scriptCodes[scripts.get(codePoint)]!
}

/** Writing direction of a script. It is undetermined for old scripts that were written in either direction. */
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
