/*
 * Shows the themes as a grid of pictures and, below it, the choices for the slide background. Each
 * choice is applied at once; the button at the end then extends the background to all slides.
 * Themes and the chosen index come from the design store, the background color from the format
 * store. A theme's picture is either drawn from its own image or cut from a common strip,
 * depending on whether it has an `imageUrl`.
 */
import { observer } from 'mobx-react-lite'
import { useServices } from '../../../../common/mobile/services/services-context'
import { TextButton } from '../../../../common/mobile/ui/buttons'
import { Page } from '../../../../common/mobile/ui/pages'
import { Row, Rows } from '../../../../common/mobile/ui/rows'
import { ColorChoices } from '../../../../common/mobile/view/colors/color-page'
import { colorOfFill, fillOfColor } from '../../../../common/mobile/view/drawings/fill-colors'
import { presentationOf } from '../../controller/presentation'
import { storeSlideDesign, type ThemeEntry, themePicture } from '../../stores/slide-design'
import { storeSlideFormat } from '../../stores/slide-format'
import { enginePicture, PictureGrid } from '../picture-grid'

/** Page for the theme of all slides and the background of the selected slides. */
export const StylePage = observer(function StylePage() {
  const services = useServices()
  const text = (name: string) => services.translation.t(`View.Edit.${name}`)
  // Looks the editor up at each action instead of keeping it from the render. "No fill" calls the
  // background command without a fill, a color is first converted with `fillOfColor`.
  const editor = () => presentationOf(services)
  const { arrayThemes, themeIndex } = storeSlideDesign
  return (
    <Page title={text('textStyle')}>
      <section className="rows">
        <h2>{text('textThemes')}</h2>
      </section>
      <PictureGrid
        title={text('textThemes')}
        isDense
        pictures={arrayThemes.map(theme => ({
          value: theme.themeId,
          caption: theme.name,
          picture: <ThemePicture theme={theme} />,
        }))}
        chosen={themeIndex}
        onChoose={index => editor()?.zyl_setTheme(index)}
      />
      <Rows title={text('textBackground')}>
        <Row title={text('textNoFill')} onClick={() => editor()?.zyl_setSlideBackground()} />
      </Rows>
      <ColorChoices
        getColor={() => colorOfFill(storeSlideFormat.format?.background)}
        onChange={color => editor()?.zyl_setSlideBackground(fillOfColor(color))}
      />
      <div className="page-buttons">
        <TextButton isMain text={text('textApplyAll')} onClick={() => editor()?.zyl_applyBackgroundToAll()} />
      </div>
    </Page>
  )
})

/** Preview of a theme, or an empty canvas that keeps its space until it is drawn. */
function ThemePicture({ theme }: { readonly theme: ThemeEntry }) {
  // A theme without its own image is taken from the strip. For the others, `enginePicture` may
  // have nothing to show yet; the canvas gets the same `themePicture` attributes, so the grid does
  // not jump when the picture arrives.
  if (theme.imageUrl === undefined) return <StripPicture theme={theme} />
  return enginePicture(theme.imageUrl) ?? <canvas {...themePicture} />
}

/** Preview of a built-in theme, cut from one image that has all previews below each other. */
function StripPicture({ theme: { offsety } }: { readonly theme: ThemeEntry }) {
  // The span is a window of one preview's size onto the strip. The strip is scaled to the preview
  // width and moved up by `offsety`, so the offset must be in pixels of the scaled image: an
  // offset of 80 gives the position "0 -80px", and the part that starts 80 pixels down becomes
  // visible.
  const { extension } = useServices()
  const { width, height } = themePicture
  return (
    <span
      style={{
        width,
        height,
        backgroundImage: `url("${extension.fontsHost}/themes.png")`,
        backgroundPosition: `0 ${-offsety}px`,
        backgroundSize: `${width}px auto`,
      }}
    />
  )
}
