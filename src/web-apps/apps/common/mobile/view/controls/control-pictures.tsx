/*
 * Offers the ways to replace or remove the picture of a content control, in a panel that the
 * parent opens and closes. The page only forwards each choice to a callback, so the parent decides
 * which control is meant.
 */
import { useServices } from '../../services/services-context'
import { Page, Pages } from '../../ui/pages'
import { Panel } from '../../ui/panels'
import { Row } from '../../ui/rows'
import { PictureSources } from '../picture-sources'
import './popups.css'

interface PictureListProps {
  /**
   * Has to run during the tap itself, because the command behind it lets the user choose a picture
   * on the device.
   */
  readonly onPictureFromLibrary: () => void
  readonly onPictureFromAddress: (address: string) => void
  readonly onRemovePicture: () => void
}

interface ContentControlPictureListPopupProps extends PictureListProps {
  readonly isOpen: boolean
  readonly closeModal: () => void
}

/**
 * The same number as LIST_HEIGHT in content-control-lists.ts, which is sent with the notification
 * that opens this list.
 */
const TABLET_HEIGHT = 260

/** List of the commands for the picture in a content control. */
export function ContentControlPictureListPopup(props: ContentControlPictureListPopupProps) {
  const { isOpen, closeModal, ...list } = props
  return (
    <Panel
      isOpen={isOpen}
      onClose={closeModal}
      phoneKind="list"
      phoneClass="dropdown-image-list-popup"
      tabletId="dropdown-image-list-popover"
      tabletHeight={TABLET_HEIGHT}
      target="#dropdown-image-list-target"
    >
      <Pages section="Edit">
        <PicturesPage {...list} />
      </Pages>
    </Panel>
  )
}

function PicturesPage({ onPictureFromLibrary, onPictureFromAddress, onRemovePicture }: PictureListProps) {
  const { t } = useServices().translation
  return (
    <Page title={t('Edit.textPicture')}>
      <PictureSources onLibrary={onPictureFromLibrary} onAddress={onPictureFromAddress}>
        <Row title={t('Edit.textRemovePicture')} icon="clear" onClick={onRemovePicture} />
      </PictureSources>
    </Page>
  )
}
