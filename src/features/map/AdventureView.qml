import Tindrel.Map

// The places around: the map over the whole page.
MapView {}
