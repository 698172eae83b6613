interface Options {
  /** The map service's program. */
  maps: any
  area: HTMLElement
  /** The text field that gets suggestions. */
  field: HTMLInputElement
  centre: { lat: number; lng: number }
  onTap: (latitude: string, longitude: string) => void
  onSuggestion: (text: string) => void
  onNothingFound: () => void
}

/** Draws a map that one can tap and search. */
export function drawMap({ maps, area, field, centre, onTap, onSuggestion, onNothingFound }: Options) {
  const position = new maps.LatLng(centre.lat, centre.lng)
  const map = new maps.Map(area, { center: position, zoom: 13 })
  const chosen = new maps.Marker({ map, position, animation: maps.MarkerAnimation.DROP })
  maps.event.addListener(map, 'click', ({ latLng }: any) => {
    chosen.setPosition(latLng)
    onTap(latLng.getLat().toFixed(5), latLng.getLng().toFixed(5))
  })
  maps.event.addListener(new maps.place.Autocomplete(field), 'confirm', ({ value }: { value: string }) => onSuggestion(value))

  let text = ''
  let city = ''
  let found: any[] = []
  const service = new maps.SearchService({ complete: show, error: onNothingFound })

  function show({ type, detail }: any) {
    // A text that is found in many cities is searched again in the first of them.
    if (type === 'CITY_LIST' && !city) {
      city = detail.cities[0].cityName
      service.setLocation(city)
      return service.search(text)
    }
    for (const marker of found) marker.setMap(null)
    found = (detail.pois ?? []).map(({ name, latLng }: any) => new maps.Marker({ map, position: latLng, title: name }))
    if (!found.length) return onNothingFound()
    const bounds = new maps.LatLngBounds()
    for (const marker of found) bounds.extend(marker.getPosition())
    map.fitBounds(bounds)
  }

  return {
    search(wanted: string) {
      text = wanted
      city = ''
      service.search(wanted)
    },
  }
}
