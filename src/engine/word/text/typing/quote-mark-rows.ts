// CLDR 48.2.0, written by scripts/build-quote-marks.ts.

/**
 * Opening and closing quotation marks, first double and then single, and the languages that use them. All other
 * languages use “”‘’.
 */
export const quoteMarkRows = `
«»‹› am az-Cyrl fa fr-CH gsw rm
”“’‘ ar syr ur
«»„“ be ky ru sah uk
„“„“ bg lt
«»“” br ca el es-US eu it kk pt-PT ti
„”‘’ bs hu pl ro
„“‚‘ bs-Cyrl cs de dsb et hr hsb is lb mk sk sl
„”‚’ ff
””’’ fi he se sv yi
«»‘’ fr hy nb nn no oc rw
「」『』 ja zh-Hant
„“‘’ ka
‘’‘’ nl
„”’’ sr
“’“” st
“”“” tk
‘’“” ti-ER tn
»«›‹ ug
“”’‘ uz
«»”“ fr-CA
“”‘’ uz-Cyrl`
