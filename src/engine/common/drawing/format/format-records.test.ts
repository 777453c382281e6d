import { test } from 'vitest'
import { Random } from '../../../../../test/random'
import { expectStoredForms } from '../../../../../test/random-records'
import { CColorMapping } from './color-mapping'
import { CDrawingColor } from './colors'
import * as effectKinds from './effect-kinds'
import { CEffectList } from './effects'
import * as fills from './fills'
import { CThemeFormatScheme } from './format-scheme'
import { CLineSpec } from './lines'
import { CPictureFillSpec } from './picture-fill'
import { CShapeStyleRefs } from './shape-styles'
import { CThemeProps } from './theme'

const classes = [
  CColorMapping,
  CDrawingColor,
  CEffectList,
  CLineSpec,
  CPictureFillSpec,
  CShapeStyleRefs,
  CThemeFormatScheme,
  CThemeProps,
  ...Object.values({ ...effectKinds, ...fills }).filter(value => typeof value === 'function' && 'fields' in value),
]

test.each(classes)('%o survives every stored form', type => {
  expectStoredForms(type, new Random(6))
})
