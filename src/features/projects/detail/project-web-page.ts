import { FramedPage } from '@/services/web/framed-page'

/** A web page that describes a project. Its publisher has written the address, so none is trusted. */
export class ProjectWebPage extends FramedPage {
  override get trusted() {
    return false
  }
}
