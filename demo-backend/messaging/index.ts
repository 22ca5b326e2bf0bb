import './whatsapp'
import './phones'
