/*
 * Registers a fixed set of Font Awesome icons in the library's shared registry when the module is
 * first imported, then passes on the component that looks icons up there by style and name. A name
 * that was never added to the registry draws no icon, so using a new one in a template also takes
 * an import and a `library.add`.
 */
import { library } from '@fortawesome/fontawesome-svg-core'
import {
  faFacebook,
  faFacebookMessenger,
  faInstagram,
  faLinkedin,
  faTwitter,
  faWhatsapp,
  faYoutube,
} from '@fortawesome/free-brands-svg-icons'
import { faEnvelope as farEnvelope, faEye as farEye } from '@fortawesome/free-regular-svg-icons'
import {
  faAnchor,
  faCamera,
  faCoins,
  faDollarSign,
  faEarthAmericas,
  faEnvelope,
  faEuroSign,
  faEye,
  faLink,
  faListCheck,
  faLocationDot,
  faMinus,
  faPhone,
  faPlus,
  faReply,
  faShip,
  faTruck,
  faYenSign,
} from '@fortawesome/free-solid-svg-icons'

library.add(faFacebook, faFacebookMessenger, faInstagram, faLinkedin, faTwitter, faWhatsapp, faYoutube)
// Envelope and eye come in two styles under one icon name. The registry files them by style, so
// `fa-regular fa-eye` and `fa-solid fa-eye` stand side by side.
library.add(farEnvelope, farEye)
library.add(faAnchor, faCamera, faCoins, faDollarSign, faEarthAmericas, faEnvelope, faEuroSign, faEye, faListCheck)
library.add(faMinus, faReply, faYenSign, faLink, faLocationDot, faPhone, faPlus, faShip, faTruck)

/** Named by style and name: `<font-awesome-icon icon="fa-brands fa-whatsapp" />`. */
export { FontAwesomeIcon } from '@fortawesome/vue-fontawesome'
