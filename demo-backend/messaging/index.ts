import './whatsapp'
import './phones'
import './facebook/outside'
