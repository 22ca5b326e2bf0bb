import './customers'
import './mail'
import './products'
import './purchases'
