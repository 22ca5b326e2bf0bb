/** Code, English and Chinese name of each industry group, by the English name; untranslated. */
const table = `
329|Abrasive, Asbestos, And Miscellaneous|磨料、石棉和其他
632|Accident And Health Insurance And Medical|意外、健康保险和医疗
872|Accounting, Auditing, And Bookkeeping Services|会计、审计和簿记服务
941|Administration Of Educational Programs|教育项目管理
951|Administration Of Environmental Quality|环境质量管理
961|Administration Of General Economic Programs|一般经济项目管理
953|Administration Of Housing And Urban|住房和城市管理
943|Administration Of Public Health Programs|公共卫生项目管理
944|Administration Of Social, Human Resource And|社会、人力资源管理和
945|Administration Of Veteran's Affairs, Except|退伍军人事务管理，除外
731|Advertising|广告
287|Agricultural Chemicals|农用化学品
452|Air Transportation, Nonscheduled|不定期航空运输
451|Air Transportation, Scheduled, And Air Courier|定期航空运输和航空快递
372|Aircraft And Parts|飞机和零件
458|Airports, Flying Fields, And Airport Terminal|机场、飞行场和航站楼
075|Animal Services, Except Veterinary|动物服务，兽医除外
027|Animal Specialties|特种动物
123|Anthracite Mining|无烟煤开采
513|Apparel, Piece Goods, And Notions|服装、布匹和小件用品
842|Arboreta And Botanical Or Zoological Gardens|树木园、植物园和动物园
472|Arrangement Of Passenger Transportation|客运安排
473|Arrangement Of Transportation Of Freight And Cargo|货运安排
295|Asphalt Paving And Roofing Materials|沥青铺路和屋面材料
553|Auto And Home Supply Stores|汽车和家庭用品店
752|Automobile Parking|停车场
559|Automotive Dealers, Not Elsewhere Classified|汽车经销商，未另分类
751|Automotive Rental And Leasing, Without Drivers|汽车租赁，不含司机
753|Automotive Repair Shops|汽车修理店
754|Automotive Services, Except Repair|汽车服务，修理除外
205|Bakery Products|烘焙产品
724|Barber Shops|理发店
723|Beauty Shops|美容店
518|Beer, Wine, And Distilled Alcoholic Beverages|啤酒、葡萄酒和蒸馏酒
208|Beverages|饮料
122|Bituminous Coal And Lignite Mining|烟煤和褐煤开采
278|Blankbooks, Looseleaf Binders, And Bookbinding|空白簿册、活页夹和装订
555|Boat Dealers|船艇经销商
273|Books|书籍
313|Boot And Shoe Cut Stock And Findings|靴鞋裁片和配件
793|Bowling Centers|保龄球馆
221|Broadwoven Fabric Mills, Cotton|棉质宽幅机织物厂
222|Broadwoven Fabric Mills, Manmade Fiber And Silk|化纤和丝质宽幅机织物厂
223|Broadwoven Fabric Mills, Wool (including Dyeing and Finishing)|毛质宽幅机织物厂（包括染色和整理）
414|Bus Charter Service|客车包车服务
861|Business Associations|商业协会
615|Business Credit Institutions|商业信贷机构
484|Cable And Other Pay Television Services|有线和其他付费电视服务
703|Camps And Recreational Vehicle Parks|营地和休闲车公园
544|Candy, Nut, And Confectionery Stores|糖果、坚果和甜食店
203|Canned, Frozen, And Preserved Fruits, Vegetables, and Food Specialties|罐装、冷冻和腌制水果、蔬菜和特色食品
175|Carpentry And Floor Work|木工和地板工程
227|Carpets And Rugs|地毯
011|Cash Grains|现金粮
324|Cement, Hydraulic|水硬性水泥
601|Central Reserve Depository Institutions|中央储备存款机构
147|Chemical And Fertilizer Mineral Mining|化学和肥料矿物开采
516|Chemicals And Allied Products|化学品和相关产品
213|Chewing And Smoking Tobacco And Snuff|嚼烟、烟丝和鼻烟
835|Child Day Care Services|儿童日托服务
564|Children's And Infants' Wear Stores|儿童和婴儿服装店
211|Cigarettes|香烟
212|Cigars|雪茄
864|Civic, Social, And Fraternal Associations|公民、社会和兄弟会协会
145|Clay, Ceramic, And Refractory Minerals|粘土、陶瓷和耐火矿物
124|Coal Mining Services|煤炭开采服务
347|Coating, Engraving, And Allied Services|涂层、雕刻和相关服务
822|Colleges, Universities, Professional Schools, And|学院、大学、专业学校和
493|Combination Electric And Gas, And Other Utility|电力、燃气和其他公用事业组合
602|Commercial Banks|商业银行
091|Commercial Fishing|商业捕捞
275|Commercial Printing|商业印刷
794|Commercial Sports|商业体育
622|Commodity Contracts Brokers And Dealers|商品合约经纪人和交易商
366|Communications Equipment|通信设备
489|Communications Services, Not Elsewhere|通信服务，未另列明
357|Computer And Office Equipment|计算机和办公设备
737|Computer Programming, Data Processing, And Other Computer Related Services|计算机程序设计、数据处理和其他计算机相关服务
177|Concrete Work|混凝土工程
327|Concrete, Gypsum, And Plaster Products|混凝土、石膏和灰泥制品
353|Construction, Mining, And Materials Handling|建筑、采矿和物料搬运
732|Consumer Credit Reporting Agencies, Mercantile|消费者信用报告机构、商业
267|Converted Paper And Paperboard Products, Except|加工纸和纸板制品，除外
102|Copper Ores|铜矿石
396|Costume Jewelry, Costume Novelties, Buttons, And Miscellaneous Notions, Ecept Precious Metal|人造珠宝、时尚小饰品、纽扣和其他小百货，贵金属除外
921|Courts|法院
606|Credit Unions|信用合作社
072|Crop Services|作物服务
131|Crude Petroleum And Natural Gas|原油和天然气
142|Crushed And Broken Stone, Including Riprap|碎石，包括乱石
328|Cut Stone And Stone Products|切割石材和石制品
342|Cutlery, Handtools, And General Hardware|刀具、手工具和通用五金
024|Dairy Farms|奶牛场
202|Dairy Products|乳制品
545|Dairy Products Stores|乳制品店
791|Dance Studios, Schools, And Halls|舞蹈工作室、学校和舞厅
442|Deep Sea Domestic Transportation Of Freight|远洋国内货运
441|Deep Sea Foreign Transportation Of Freight|远洋国际货运
531|Department Stores|百货商店
141|Dimension Stone|规格石材
394|Dolls, Toys, Games And Sporting And Athletic|玩偶、玩具、游戏和体育
591|Drug Stores And Proprietary Stores|药店和专利药店
283|Drugs|药品
512|Drugs, Drug Proprietaries, And Druggists' Sundries|药品、专利药和药商杂货
226|Dyeing And Finishing Textiles, Except Wool Fabrics|纺织品染整，毛织物除外
581|Eating And Drinking Places|餐饮场所
364|Electric Lighting And Wiring Equipment|电气照明和布线设备
491|Electric Services|电力服务
361|Electric Transmission And Distribution Equipment|输配电设备
506|Electrical Goods|电气产品
362|Electrical Industrial Apparatus|电气工业设备
762|Electrical Repair Shops|电器修理店
173|Electrical Work|电气工程
367|Electronic Components And Accessories|电子元件和配件
821|Elementary And Secondary Schools|中小学
871|Engineering, Architectural, And Surveying|工程、建筑和测绘
351|Engines And Turbines|发动机和涡轮机
913|Executive And Legislative Offices Combined|行政和立法联合办公室
911|Executive Offices|行政办公室
306|Fabricated Rubber Products, Not Elsewhere|橡胶制成品，未另列明
344|Fabricated Structural Metal Products|金属结构制品
565|Family Clothing Stores|家庭服装店
352|Farm And Garden Machinery And Equipment|农场和园林机械设备
076|Farm Labor And Management Services|农场劳务和管理服务
515|Farm-product Raw Materials|农产品原料
207|Fats And Oils|油脂
611|Federal And Federally-sponsored Credit Agencies|联邦和联邦资助的信贷机构
106|Ferroalloy Ores, Except Vanadium|铁合金矿石，钒除外
013|Field Crops, Except Cash Grains|大田作物，现金粮除外
633|Fire, Marine, And Casualty Insurance|火灾、海上和意外伤害保险
092|Fish Hatcheries And Preserves|鱼苗孵化和养殖
321|Flat Glass|平板玻璃
314|Footwear, Except Rubber|鞋类，橡胶鞋除外
608|Foreign Banking And Branches And Agencies Of|外国银行和分支机构
083|Forest Nurseries And Gathering Of Forest|森林苗圃和林产品采集
085|Forestry Services|林业服务
443|Freight Transportation On The Great Lakes-st.|五大湖和圣劳伦斯河货运
543|Fruit And Vegetable Markets|果蔬市场
017|Fruits And Tree Nuts|水果和坚果
598|Fuel Dealers|燃料经销商
609|Functions Related To Depository Banking|存款银行相关职能
726|Funeral Service And Crematories|殡葬服务和火葬场
237|Fur Goods|毛皮制品
502|Furniture And Home Furnishings|家具和家居用品
492|Gas Production And Distribution|燃气生产和配送
305|Gaskets, Packing, And Sealing Devices And Rubber|垫圈、填料、密封装置和橡胶
554|Gasoline Service Stations|加油站
154|General Building Contractors-nonresidential|非住宅建筑总承包商
152|General Building Contractors-residential|住宅建筑总承包商
019|General Farms, Primarily Crop|综合农场，以作物为主
029|General Farms, Primarily Livestock And Animal|综合农场，以牲畜和动物为主
919|General Government, Not Elsewhere Classified|一般政府，未另分类
356|General Industrial Machinery And Equipment|通用工业机械设备
236|Girls', Children's, And Infants' Outerwear|女童、儿童和婴儿外衣
322|Glass And Glassware, Pressed Or Blown|压制或吹制玻璃和玻璃器皿
323|Glass Products, Made Of Purchased Glass|外购玻璃制成的玻璃制品
104|Gold And Silver Ores|金银矿石
204|Grain Mill Products|谷物加工产品
277|Greeting Cards|贺卡
514|Groceries And Related Products|食品杂货和相关产品
541|Grocery Stores|食品杂货店
376|Guided Missiles And Space Vehicles And Parts|导弹、航天器和零件
317|Handbags And Other Personal Leather Goods|手袋和其他个人皮具
525|Hardware Stores|五金店
507|Hardware, And Plumbing And Heating Equipment|五金、管道和供暖设备
235|Hats, Caps, And Millinery|帽类和女帽
343|Heating Equipment, Except Electric And Warm Air;|加热设备，电加热和暖风除外；
162|Heavy Construction, Except Highway And Street|重型工程建设，公路和街道除外
161|Highway And Street Construction, Except|公路和街道建设，除外
671|Holding Offices|控股公司
571|Home Furniture And Furnishings Stores|家具和家居用品店
808|Home Health Care Services|家庭保健服务
018|Horticultural Specialties|园艺特产
806|Hospitals|医院
701|Hotels And Motels|酒店和汽车旅馆
572|Household Appliance Stores|家用电器店
363|Household Appliances|家用电器
365|Household Audio And Video Equipment, And Audio|家用音视频设备和音频
251|Household Furniture|家用家具
097|Hunting And Trapping, And Game Propagation|狩猎、诱捕和野生动物繁殖
832|Individual And Family Social Services|个人和家庭社会服务
281|Industrial Inorganic Chemicals|工业无机化学品
286|Industrial Organic Chemicals|工业有机化学品
641|Insurance Agents, Brokers, And Service|保险代理、经纪和服务
639|Insurance Carriers, Not Elsewhere Classified|保险公司，未另分类
413|Intercity And Rural Bus Transportation|城际和乡村客车运输
972|International Affairs|国际事务
672|Investment Offices|投资公司
332|Iron And Steel Foundries|钢铁铸造厂
101|Iron Ores|铁矿石
497|Irrigation Systems|灌溉系统
391|Jewelry, Silverware, And Plated Ware|珠宝、银器和镀金属器皿
833|Job Training And Vocational Rehabilitation|职业培训和职业康复
225|Knitting Mills|针织厂
863|Labor Unions And Similar Labor Organizations|工会和类似劳工组织
382|Laboratory Apparatus And Analytical, Optical, Measuring, and Controlling Instruments|实验室仪器和分析、光学、测量和控制仪器
655|Land Subdividers And Developers|土地分割和开发商
078|Landscape And Horticultural Services|景观和园艺服务
721|Laundry, Cleaning, And Garment Services|洗衣、清洁和服装服务
103|Lead And Zinc Ores|铅锌矿石
315|Leather Gloves And Mittens|皮手套和连指手套
319|Leather Goods, Not Elsewhere Classified|皮革制品，未另分类
311|Leather Tanning And Finishing|皮革鞣制和整理
811|Legal Services|法律服务
912|Legislative Bodies|立法机构
823|Libraries|图书馆
631|Life Insurance|人寿保险
592|Liquor Stores|酒类商店
021|Livestock, Except Dairy And Poultry|牲畜，奶牛和家禽除外
411|Local And Suburban Passenger Transportation|本地和郊区客运
241|Logging|伐木
316|Luggage|箱包
521|Lumber And Other Building Materials Dealers|木材和其他建材经销商
503|Lumber And Other Construction Materials|木材和其他建筑材料
508|Machinery, Equipment, And Supplies|机械、设备和用品
733|Mailing, Reproduction, Commercial Art And Photography, and Stenographic Services|邮寄、复制、商业美术和摄影、速记服务
874|Management And Public Relations Services|管理和公共关系服务
276|Manifold Business Forms|多联商业表格
174|Masonry, Stonework, Tile Setting, And Plastering|砌石、砌砖、贴砖和抹灰
542|Meat And Fish (seafood) Markets, Including|肉类和鱼类（海鲜）市场，包括
201|Meat Products|肉制品
807|Medical And Dental Laboratories|医学和牙科实验室
869|Membership Organizations, Not Elsewhere|会员组织，未另列明
561|Men's And Boys' Clothing And Accessory Stores|男士和男童服装及配饰店
232|Men's And Boys' Furnishings, Work Clothing, And Allied Garments|男士和男童服饰、工作服和相关服装
231|Men's And Boys' Suits, Coats, And Overcoats|男士和男童西装、外套和大衣
341|Metal Cans And Shipping Containers|金属罐和运输容器
346|Metal Forgings And Stampings|金属锻件和冲压件
108|Metal Mining Services|金属采矿服务
505|Metals And Minerals, Except Petroleum|金属和矿物，石油除外
354|Metalworking Machinery And Equipment|金属加工机械设备
243|Millwork, Veneer, Plywood, And Structural Wood|木制品、单板、胶合板和结构木材
799|Miscellaneous Amusement And Recreation|其他娱乐和休闲
238|Miscellaneous Apparel And Accessories|其他服装和配饰
569|Miscellaneous Apparel And Accessory Stores|其他服装和配饰店
738|Miscellaneous Business Services|其他商业服务
289|Miscellaneous Chemical Products|其他化学产品
509|Miscellaneous Durable Goods|其他耐用品
369|Miscellaneous Electrical Machinery, Equipment, and Supplies|其他电气机械、设备和用品
735|Miscellaneous Equipment Rental And Leasing|其他设备租赁
349|Miscellaneous Fabricated Metal Products|其他金属制成品
239|Miscellaneous Fabricated Textile Products|其他纺织制成品
209|Miscellaneous Food Preparations And Kindred|其他食品制剂和同类产品
549|Miscellaneous Food Stores|其他食品店
259|Miscellaneous Furniture And Fixtures|其他家具和装置
539|Miscellaneous General Merchandise Stores|其他综合商品店
809|Miscellaneous Health And Allied Services, Not|其他健康和相关服务，未
359|Miscellaneous Industrial And Commercial|其他工业和商业
679|Miscellaneous Investing|其他投资
399|Miscellaneous Manufacturing Industries|其他制造业
109|Miscellaneous Metal Ores|其他金属矿石
519|Miscellaneous Non-durable Goods|其他非耐用品
149|Miscellaneous Nonmetallic Minerals, Except|其他非金属矿物，除外
729|Miscellaneous Personal Services|其他个人服务
308|Miscellaneous Plastics Products|其他塑料制品
339|Miscellaneous Primary Metal Products|其他初级金属产品
299|Miscellaneous Products Of Petroleum And Coal|其他石油和煤炭产品
274|Miscellaneous Publishing|其他出版物
769|Miscellaneous Repair Shops And Related Services|其他修理店和相关服务
899|Miscellaneous Services|其他服务
478|Miscellaneous Services Incidental To Transportation|其他运输附属服务
594|Miscellaneous Shopping Goods Stores|其他购物商品店
179|Miscellaneous Special Trade Contractors|其他专业承包商
229|Miscellaneous Textile Goods|其他纺织品
379|Miscellaneous Transportation Equipment|其他运输设备
249|Miscellaneous Wood Products|其他木制品
527|Mobile Home Dealers|移动房屋经销商
616|Mortgage Bankers And Brokers|抵押贷款银行和经纪人
782|Motion Picture Distribution And Allied Services|电影发行和相关服务
781|Motion Picture Production And Allied Services|电影制作和相关服务
783|Motion Picture Theaters|电影院
551|Motor Vehicle Dealers (new And Used)|机动车经销商（新车和二手车）
552|Motor Vehicle Dealers (used Only)|机动车经销商（仅二手车）
371|Motor Vehicles And Motor Vehicle Equipment|机动车和机动车设备
501|Motor Vehicles And Motor Vehicle Parts And Supplies|机动车、机动车零件和用品
557|Motorcycle Dealers|摩托车经销商
375|Motorcycles, Bicycles, And Parts|摩托车、自行车和零件
841|Museums And Art Galleries|博物馆和美术馆
393|Musical Instruments|乐器
224|Narrow Fabric And Other Smallwares Mills, Cotton, Wool, Silk, and Manmade Fiber|窄幅织物和其他小件织品厂，棉、毛、丝和化纤
971|National Security|国家安全
132|Natural Gas Liquids|液化天然气
271|Newspaper|报纸
999|Nonclassifiable Establishments|不可分类机构
336|Nonferrous Foundries (castings)|有色金属铸造厂（铸件）
148|Nonmetallic Minerals Services, Except Fuels|非金属矿服务，燃料除外
596|Nonstore Retailers|无店铺零售商
805|Nursing And Personal Care Facilities|护理和个人照料机构
252|Office Furniture|办公家具
802|Offices And Clinics Of Dentists|牙医诊所
801|Offices And Clinics Of Doctors Of Medicine|医生诊所
803|Offices And Clinics Of Doctors Of Osteopathy|骨科医师诊所
804|Offices And Clinics Of Other Health Practitioners|其他保健从业者诊所
138|Oil And Gas Field Services|油气田服务
153|Operative Builders|自营建筑商
385|Ophthalmic Goods|眼科用品
348|Ordnance And Accessories, Except Vehicles And Guided Missiles|军械和配件，车辆和导弹除外
704|Organization Hotels And Lodging Houses, On|组织会员旅馆和住宿处
523|Paint, Glass And Wallpaper Stores|油漆、玻璃和墙纸店
172|Painting And Paper Hanging|油漆和裱糊
285|Paints, Varnishes, Lacquers, Enamels, And Allied|油漆、清漆、喷漆、瓷漆和相关产品
511|Paper And Paper Products|纸和纸制品
262|Paper Mills|造纸厂
265|Paperboard Containers And Boxes|纸板容器和纸箱
263|Paperboard Mills|纸板厂
254|Partitions, Shelving, Lockers, And Office And|隔断、货架、储物柜、办公和
395|Pens, Pencils, And Other Artists Materials|钢笔、铅笔和其他美术用品
637|Pension, Health, And Welfare Funds|养老、健康和福利基金
272|Periodical|期刊
614|Personal Credit Institutions|个人信贷机构
736|Personnel Supply Services|人事供应服务
517|Petroleum And Petroleum Products|石油和石油产品
291|Petroleum Refining|石油精炼
386|Photographic Equipment And Supplies|摄影器材和用品
722|Photographic Studios, Portrait|肖像摄影工作室
461|Pipelines, Except Natural Gas|管道运输，天然气除外
282|Plastics Materials And Synthetic Resins, Synthetic|塑料材料和合成树脂、合成
171|Plumbing, Heating And Air-conditioning|管道、供暖和空调
865|Political Organizations|政治组织
326|Pottery And Related Products|陶器和相关产品
025|Poultry And Eggs|禽和蛋
333|Primary Smelting And Refining Of Nonferrous|有色金属一次冶炼和精炼
881|Private Households|私人家庭
504|Professional And Commercial Equipment And Supplies|专业和商业设备和用品
862|Professional Membership Organizations|专业会员组织
253|Public Building And Related Furniture|公共建筑和相关家具
931|Public Finance, Taxation, And Monetary Policy|公共财政、税收和货币政策
922|Public Order And Safety|公共秩序和安全
422|Public Warehousing And Storage|公共仓储
261|Pulp Mills|纸浆厂
483|Radio And Television Broadcasting Stations|广播电台和电视台
573|Radio, Television, Consumer Electronics, And Music Stores|收音机、电视、消费电子和音乐商店
374|Railroad Equipment|铁路设备
401|Railroads|铁路
653|Real Estate Agents And Managers|房地产代理和管理人
651|Real Estate Operators (except Developers) And Lessors|房地产经营者（开发商除外）和出租人
556|Recreational Vehicle Dealers|休闲车经销商
358|Refrigeration And Service Industry Machinery|制冷和服务业机械
963|Regulation And Administration Of|监管和管理
962|Regulation And Administration Of Transportation|运输监管和管理
964|Regulation Of Agricultural Marketing And|农产品营销监管和
965|Regulation, Licensing, And Inspection Of|许可、检查和监管
866|Religious Organizations|宗教组织
474|Rental Of Railroad Cars|铁路车辆租赁
873|Research, Development, And Testing Services|研究、开发和测试服务
836|Residential Care|寄宿照料
546|Retail Bakeries|零售面包店
526|Retail Nurseries, Lawn And Garden Supply Stores|零售苗圃、草坪和园艺用品店
599|Retail Stores, Not Elsewhere Classified|零售店，未另分类
764|Reupholstery And Furniture Repair|家具翻新和修理
335|Rolling, Drawing, And Extruding Of Nonferrous|有色金属轧制、拉拔和挤压
176|Roofing, Siding, And Sheet Metal Work|屋面、壁板和钣金工程
702|Rooming And Boarding Houses|出租房和寄宿处
302|Rubber And Plastics Footwear|橡胶和塑料鞋
144|Sand And Gravel|砂和砾石
495|Sanitary Services|环境卫生服务
603|Savings Institutions|储蓄机构
242|Sawmills And Planing Mills|锯木厂和刨木厂
415|School Buses|校车
829|Schools And Educational Services, Not Elsewhere|学校和教育服务，未另列明
345|Screw Machine Products, And Bolts, Nuts, Screws, Rivets, And Washers|螺纹车削件、螺栓、螺母、螺钉、铆钉和垫圈
381|Search, Detection, Navigation, Guidance, Aeronautical, and Nautical Systems, Instruments, and Equipment|搜索、探测、导航、制导、航空和航海系统、仪器和设备
334|Secondary Smelting And Refining Of Nonferrous|有色金属二次冶炼和精炼
623|Security And Commodity Exchanges|证券和商品交易所
621|Security Brokers, Dealers, And Flotation|证券经纪、交易和发行
279|Service Industries For The Printing Trade|印刷业配套服务
628|Services Allied With The Exchange Of Securities|证券交易配套服务
449|Services Incidental To Water Transportation|水路运输附属服务
734|Services To Dwellings And Other Buildings|住宅和其他建筑服务
373|Ship And Boat Building And Repairing|船舶建造和维修
725|Shoe Repair Shops And Shoeshine Parlors|修鞋店和擦鞋店
566|Shoe Stores|鞋店
284|Soap, Detergents, And Cleaning Preparations; Perfumes, Cosmetics, and Other Toilet Preparations|肥皂、洗涤剂和清洁制剂；香水、化妆品和其他盥洗用品
839|Social Services, Not Elsewhere Classified|社会服务，未另分类
071|Soil Preparation Services|土壤整备服务
966|Space Research And Technology|空间研究和技术
355|Special Industry Machinery, Except Metalworking|专用工业机械，金属加工除外
496|Steam And Air-conditioning Supply|蒸汽和空调供应
331|Steel Works, Blast Furnaces, And Rolling And Finishing Mills|钢铁厂、高炉、轧钢和精整厂
325|Structural Clay Products|结构粘土制品
206|Sugar And Confectionery Products|糖和糖果产品
635|Surety Insurance|保证保险
384|Surgical, Medical, And Dental Instruments And Supplies|外科、医疗和牙科器械和用品
412|Taxicabs|出租车
482|Telegraph And Other Message Communications|电报和其他讯息通信
481|Telephone Communications|电话通信
423|Terminal And Joint Terminal Maintenance|货运站和联合货运站维护
417|Terminal And Service Facilities For Motor Vehicle|机动车客运站和服务设施
792|Theatrical Producers (except Motion Picture),|戏剧制作人（电影除外）、
081|Timber Tracts|林地
301|Tires And Inner Tubes|轮胎和内胎
654|Title Abstract Offices|产权摘要事务所
636|Title Insurance|产权保险
214|Tobacco Stemming And Redrying|烟叶去梗和复烤
421|Trucking And Courier Services, Except Air|卡车运输和快递服务，航空除外
673|Trusts|信托
431|United States Postal Service|美国邮政
593|Used Merchandise Stores|二手商品店
533|Variety Stores|杂货店
016|Vegetables And Melons|蔬菜和瓜类
074|Veterinary Services|兽医服务
784|Video Tape Rental|录像带出租
824|Vocational Schools|职业学校
763|Watch, Clock, And Jewelry Repair|手表、时钟和珠宝修理
387|Watches, Clocks, Clockwork Operated Devices, and Parts|手表、时钟、发条装置和零件
494|Water Supply|供水
444|Water Transportation Of Freight, Not Elsewhere|水路货运，未另列明
448|Water Transportation Of Passengers|水路客运
178|Water Well Drilling|水井钻探
563|Women's Accessory And Specialty Stores|女士配饰和专卖店
562|Women's Clothing Stores|女装店
233|Women's, Misses', And Juniors' Outerwear|女士和少女外衣
234|Women's, Misses', Children's, And Infants'|女士、少女、儿童和婴儿内衣
245|Wood Buildings And Mobile Homes|木结构建筑和移动房屋
244|Wood Containers|木质容器
228|Yarn And Thread Mills|纱线厂
`

/** The industries by which companies are classified; their codes have three digits. */
export const industryGroups = table
  .trim()
  .split('\n')
  .map((group) => {
    // '011|Cash Grains|现金粮' becomes the code '011' and the two names. The separator is a bar
    // because names contain commas, semicolons and brackets; a bar within a name would push the
    // rest into the next part, and parts after the third are dropped. The `trim` above removes the
    // line breaks at both ends of the table, which would otherwise give two groups with an empty
    // code and no names. It doesn't reach the lines in between: an indented line would keep its
    // spaces in the code, and `industryName` wouldn't find it.
    const [code, english, chinese] = group.split('|')
    // The code stays a string, as 11 instead of '011' would lose the zero that lookups rely on.
    // Both names are kept here, and `industries` chooses one by the user's language. The order is
    // that of the table, so a list in Chinese also follows the English names. Codes have to be
    // unique: of two lines with the same code, `industries` would offer both, while `industryName`
    // would only know the later name. All this runs once, when the module is loaded.
    return { code, english, chinese }
  })
