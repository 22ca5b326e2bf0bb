import './goals'
import './home'
