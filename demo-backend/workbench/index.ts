import './goals'
