/** The icons that a device can be given, in the order of the choice. */
export const DEVICE_ICONS: readonly string[] = `
  light chandelier rgb_lamp rgb_strip rgb_led table_lamp spotlight sconce facade_light tv gamepad music_note camera
  security intercom doorlock night home stairs-0 stairs-1 stairs-2 stairs-3 gates socket infrared faucet valve pump
  hub view_column louvers marquise gate1 gate2 gate3 gate4 floor_heater heater heater1 convector humidifier ac_unit
  fan dryer cooling anti-icing co2 voc p2 multisensor temp_sensor humidity_sensor door_sensor counter motion leak
  gas_leak smoke kettle exhaust_hood fridge washing_machine microwave dish_washer oven stove vacuum_cleaner pool
  squirt speaker
`
  .trim()
  .split(/\s+/);
