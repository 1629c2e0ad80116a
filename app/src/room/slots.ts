/** What the menus call the places of things, in their order. */
export const accessoryNames = { glasses: "眼镜", neck: "颈饰", pin: "胸针", wings: "翅膀", hair: "头饰", bag: "包" };
export const furnitureNames = {
  rug: "地毯",
  wall: "墙纸",
  floor: "地板",
  seat: "凳子",
  bed: "床",
  frame: "相框",
  curtain: "窗帘",
  computer: "电脑",
  desk: "桌子",
  plant: "盆栽",
  ornament: "摆件",
  ambience: "特效",
};
